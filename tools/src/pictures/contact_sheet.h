#pragma once
#include "engine/picture/atlas.h"
#include "engine/picture/tile_sheets.h"

// Pictures to choose from and to judge by looking.

// A tile sheet, or a part of it, with a frame and a number around each tile; the log tells place and hash of every
// number in the form in which a recipe names them. Where a tile was not found well, read its place from the rulers and
// ask for just that part.
Image show_tiles(TileSheets& sheets, Id sheet, std::optional<Box> part);
// All finished pictures whose names begin like this, with their names, as large as on the screen.
Image show_pictures(const PictureAtlas& atlas, std::string_view beginning);
