#pragma once

class Sprite;

// Writes only what differs.
template <class T> void 写入(T& 值, const T& 新值) {
	if (!(值 == 新值)) 值 = 新值;
}

// Makes a sprite show what another one shows: its picture, and how that lies. Place, tint and material are left to the
// caller.
void 照抄画面(const Sprite& 来源, Sprite& 镜像);
