#include "外部资源/跳字.h"
#include "engine/draw/canvas.h"
#include "engine/system/random.h"
#include "engine/ui/look.h"
#include "外部资源/跳字样式.h"

static constexpr double 最大倾斜 = 4 * std::numbers::pi / 180;

void 跳字::开始(std::string_view 文字, Vec2 位置, const Res<跳字样式>& 样式, double 延迟, Random& 随机) {
	_样式 = 样式;
	改写(文字);
	_起点 = 位置;
	_倾斜 = 随机.real(-最大倾斜, 最大倾斜);
	_初速度.x = 随机.real(-样式->水平漂移速度, 样式->水平漂移速度);
	_初速度.y = -随机.real(样式->最小上抛速度, 样式->最大上抛速度);
	_经过 = -延迟;
}

void 跳字::改写(std::string_view 文字) { _文字.set(文字, *_样式->字样); }

bool 跳字::推进(double 秒数) {
	_经过 += 秒数;
	return _经过 < _样式->存续时间;
}

double 跳字::须抬高(const 跳字& 另一个) const {
	// The period in which both numbers can be read, in seconds from now.
	const double 开始 = std::max({-_经过, -另一个._经过, 0.0});
	const double 结束 = std::min(半淡时刻() - _经过, 另一个.半淡时刻() - 另一个._经过);
	if (开始 >= 结束) return 0;
	constexpr double 行高比例 = 0.72; // digits fill only this share of the line's height
	constexpr double 字间 = 8;        // px between two numbers, so that 8 beside 8 isn't read as 88
	const Vec2 间距 = (_文字.size() + 另一个._文字.size()) * Vec2{0.5, 0.5 * 行高比例} + Vec2{字间, 0};
	auto 相距 = [&](double 时刻) { return 飞到(_经过 + 时刻) - 另一个.飞到(另一个._经过 + 时刻); };
	const Vec2 起初 = 相距(开始), 最后 = 相距(结束);
	if (std::abs(起初.x) >= 间距.x || std::min(起初.y, 最后.y) >= 间距.y) return 0;
	return std::max(std::max(起初.y, 最后.y) + 间距.y, 0.0);
}

double 跳字::半淡时刻() const { return _样式->存续时间 * (1 + _样式->淡出开始比例) / 2; }

Vec2 跳字::飞到(double 经过) const { return _起点 + _初速度 * 经过 + Vec2{0, _样式->下落重力 * 经过 * 经过 / 2}; }

Vec2 跳字::位置() const {
	Vec2 位置 = 飞到(_经过);
	// The trembling ends before the number disappears.
	double 余震 = std::max(1 - 1.4 * _经过 / _样式->存续时间, 0.0);
	位置.x += std::sin(2 * std::numbers::pi * _样式->震颤频率 * _经过) * _样式->震颤幅度 * 余震;
	return 位置;
}

double 跳字::不透明度() const {
	double 比例 = _经过 / _样式->存续时间, 开始 = _样式->淡出开始比例;
	return 比例 <= 开始 ? 1 : std::max((1 - 比例) / (1 - 开始), 0.0);
}

double 跳字::弹出倍率() const {
	constexpr double 开始 = 0.9, 最大 = 1.06, 半程 = 0.1;
	if (_经过 < 半程) return lerp(开始, 最大, _经过 / 半程);
	return lerp(最大, 1.0, std::min(_经过 / 半程 - 1, 1.0));
}

void 跳字::draw(Canvas& canvas) const {
	double 倍率 = 弹出倍率();
	auto inner = canvas.moved(Transform::from(位置(), _倾斜, {倍率, 倍率}), {1, 1, 1, float(不透明度())});
	_文字.draw(canvas, _文字.size() * -0.5);
}
