#pragma once
#include "engine/text/text.h"

class Random;
class 跳字样式;

// One floating number. The object and the memory of its text are reused for later numbers.
class 跳字 {
public:
	// Stays invisible for the first `延迟` seconds.
	void 开始(std::string_view 文字, Vec2 位置, const Res<跳字样式>& 样式, double 延迟, Random& 随机);
	void 改写(std::string_view 文字);
	// Moves the number on. Returns false when its time on the screen is over.
	bool 推进(double 秒数);
	// How much higher this number has to start so that it can be read above the other one; 0 if they don't overlap.
	double 须抬高(const 跳字& 另一个) const;
	void 抬高(double 高度) { _起点.y -= 高度; }
	void draw(Canvas& canvas) const;

	std::string 文字() const { return _文字.text().text(); }
	const 跳字样式& 样式() const { return *_样式; }
	bool 可见() const { return _经过 >= 0; }
	Vec2 位置() const; // place of the text's centre
	double 不透明度() const;

private:
	Vec2 飞到(double 经过) const; // the place after `经过` seconds, without trembling
	double 半淡时刻() const;
	double 弹出倍率() const;

	TextLayout _文字{"", {}};
	Res<跳字样式> _样式;
	Vec2 _起点, _初速度;
	double _倾斜 = 0, _经过 = 0;
};
