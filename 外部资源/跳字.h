#pragma once
#include "engine/text/text.h"

class Random;
class 跳字样式;

// One floating number. It is used again and again, and each text takes the memory of the one before.
class 跳字 {
public:
	// With a delay it waits unseen.
	void 开始(std::string_view 文字, Vec2 位置, const Res<跳字样式>& 样式, double 延迟, Random& 随机);
	void 改写(std::string_view 文字);
	// Answers false when its life is over.
	bool 推进(double 秒数);
	// How much higher it has to start so that it can be read above the other one; 0 where they do not meet.
	double 须抬高(const 跳字& 另一个) const;
	void 抬高(double 高度) { _起点.y -= 高度; }
	void draw(Canvas& canvas) const;

	std::string 文字() const { return _文字.text().text(); }
	const 跳字样式& 样式() const { return *_样式; }
	bool 可见() const { return _经过 >= 0; }
	Vec2 位置() const; // of its middle
	double 不透明度() const;

private:
	Vec2 飞到(double 经过) const; // without trembling
	double 半淡时刻() const;
	double 弹出倍率() const;

	TextLayout _文字{"", {}};
	Res<跳字样式> _样式;
	Vec2 _起点, _初速度;
	double _倾斜 = 0, _经过 = 0;
};
