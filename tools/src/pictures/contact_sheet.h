#pragma once
#include "engine/picture/atlas.h"
#include "engine/picture/tile_sheets.h"

// Overviews of tiles and finished pictures, for a person who chooses or checks them.

// A tile sheet, or a part of it, with a frame and a number around each tile; the log contains the place and hash of
// each numbered tile, in the form that a recipe needs. If a frame is wrong, read the tile's place from the rulers and
// pass it as `part`.
Image show_tiles(TileSheets& sheets, Id sheet, std::optional<Box> part);
// All finished pictures whose names start with `beginning`, with their names, as large as on the screen.
Image show_pictures(const PictureAtlas& atlas, std::string_view beginning);
