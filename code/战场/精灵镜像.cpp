#include "code/战场/精灵镜像.h"
#include "engine/draw/sprite.h"

void 照抄画面(const Sprite& 来源, Sprite& 镜像) {
	写入(镜像.picture, 来源.picture);
	写入(镜像.view, 来源.view);
	写入(镜像.centred, 来源.centred);
	写入(镜像.offset, 来源.offset);
	写入(镜像.flip_x, 来源.flip_x);
	写入(镜像.flip_y, 来源.flip_y);
	写入(镜像.columns, 来源.columns);
	写入(镜像.rows, 来源.rows);
	写入(镜像.frame_index, 来源.frame_index);
	写入(镜像.region, 来源.region);
	写入(镜像.repeats, 来源.repeats);
}
