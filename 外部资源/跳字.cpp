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

Vec2 跳字::位置() const {
	Vec2 位置 = _起点 + _初速度 * _经过;
	位置.y += _样式->下落重力 * _经过 * _经过 / 2;
	// It is still again some time before the number is gone.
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
