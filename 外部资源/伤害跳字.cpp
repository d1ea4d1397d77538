#include "外部资源/伤害跳字.h"
#include "engine/system/clock.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "外部资源/跳字.h"
#include "外部资源/跳字样式.h"

DEFINE_FIELDS(伤害跳字, field_range("heal_连发错峰间隔", 0, 1), field_range("heal_连发错峰最大延迟", 0, 3),
              field_range("初始池大小", 0, 64), field_range("单次扩展数量", 1, 32), field_range("最大池大小", 8, 512),
              field_range("最大同时显示数量", 8, 128), field_range("重要跳字保留数量", 0, 32),
              field_range("每帧普通跳字上限", 1, 64), field_range("每帧全部跳字上限", 1, 64),
              field_operation<&伤害跳字::create_hit_effect>("create_hit_effect"),
              field_operation<&伤害跳字::create_miss_effect>("create_miss_effect"),
              field_operation<&伤害跳字::create_招架_effect>("create_招架_effect"),
              field_operation<&伤害跳字::create_铁皮_effect>("create_铁皮_effect"),
              field_operation<&伤害跳字::create_heal_effect>("create_heal_effect"),
              field_operation<&伤害跳字::create_exp_effect>("create_exp_effect"),
              field_operation<&伤害跳字::create_armor_effect>("create_armor_effect"))

伤害跳字::伤害跳字() = default;
伤害跳字::~伤害跳字() = default;

void 伤害跳字::ready() {
	// The pool must hold at least as many numbers as may be shown at once.
	最大池大小 = std::max(最大池大小, 初始池大小 + 单次扩展数量);
	最大同时显示数量 = std::min(最大同时显示数量, 最大池大小);
	每帧普通跳字上限 = std::min(每帧普通跳字上限, 每帧全部跳字上限);
	重要跳字保留数量 = std::min(重要跳字保留数量, 最大同时显示数量 - 1);
	_播放中.reserve(std::size_t(最大池大小));
	_空闲单元.reserve(std::size_t(最大池大小));
	_经验合并记录.reserve(std::size_t(每帧全部跳字上限));
	扩展(初始池大小);
	set_frame_enabled(false);
}

void 伤害跳字::exit() {
	while (!_播放中.empty()) 结束(_播放中.size() - 1);
	_经验合并记录.clear();
	_治疗连发开始.reset();
	set_frame_enabled(false);
}

// --- Kinds of numbers

void 伤害跳字::create_hit_effect(int damage, Vec2 position, bool is_critical, bool is_armor_piercing) {
	if (damage <= 0)
		显示("0", position, zero);
	else if (is_critical)
		显示(写出(is_armor_piercing ? 贯穿前缀 : 暴击前缀, damage), position, damage > 重暴击伤害阈值 ? 重暴击 : crit);
	else if (is_armor_piercing)
		显示(写出(破甲前缀, damage), position, 破甲);
	else
		显示(写出({}, damage), position, 普通伤害样式(damage));
}

const Res<跳字样式>& 伤害跳字::普通伤害样式(int 伤害) const {
	return 伤害 <= tier_1_max_damage   ? tier_1
	       : 伤害 <= tier_2_max_damage ? tier_2
	       : 伤害 <= tier_3_max_damage ? tier_3
	                                   : tier_4;
}

void 伤害跳字::create_miss_effect(Vec2 position) { 显示(miss_text, position, miss); }

void 伤害跳字::create_招架_effect(int damage, Vec2 position) { 显示(写出({}, std::max(damage, 0)), position, 招架); }

void 伤害跳字::create_铁皮_effect(int damage, Vec2 position) { 显示(写出({}, std::max(damage, 0)), position, 铁皮); }

void 伤害跳字::create_armor_effect(int amount, Vec2 position) {
	if (amount > 0) 显示(写出(armor_prefix, amount), position, armor);
}

void 伤害跳字::create_level_up_effect(Vec2 position, std::string_view text) {
	text = trimmed(text);
	if (text.empty()) text = level_up_text;
	if (!text.empty()) 显示(text, position, level_up);
}

void 伤害跳字::create_heal_effect(int amount, Vec2 position) {
	if (amount > 0) 显示(写出(heal_prefix, amount), position, heal, 取下一个治疗错峰延迟());
}

double 伤害跳字::取下一个治疗错峰延迟() {
	auto 现在 = tree()->clock().milliseconds();
	auto 连发时长 = std::int64_t((heal_连发错峰间隔 + heal_连发错峰最大延迟) * 1000);
	if (!_治疗连发开始 || 现在 - *_治疗连发开始 > 连发时长) _治疗连发开始 = 现在, _治疗连发数量 = 0;
	return std::min(_治疗连发数量++ * heal_连发错峰间隔, heal_连发错峰最大延迟);
}

void 伤害跳字::create_exp_effect(int experience, Vec2 position) {
	if (experience <= 0) return;
	if (_经验帧 != tree()->frame_number()) {
		提交经验合并();
		_经验帧 = tree()->frame_number();
	}
	constexpr double 格边长 = 24;
	Vec2 格子{std::round(position.x / 格边长), std::round(position.y / 格边长)};
	auto 记录 = std::ranges::find(_经验合并记录, 格子, &经验合并::格子);
	if (记录 != _经验合并记录.end())
		记录->总值 += experience, 记录->待刷新 = true;
	else if (auto 单元 = 显示(写出({}, experience, exp_suffix), position, exp))
		_经验合并记录.push_back({格子, 单元, experience, false});
}

void 伤害跳字::提交经验合并() {
	for (auto& 记录 : _经验合并记录)
		if (std::exchange(记录.待刷新, false)) 记录.单元->改写(写出({}, 记录.总值, exp_suffix));
	if (_经验帧 != tree()->frame_number()) _经验合并记录.clear();
}

std::string_view 伤害跳字::写出(std::string_view 前缀, int 数值, std::string_view 后缀) {
	_文字 = 前缀;
	_文字 += std::to_string(数值);
	return _文字 += 后缀;
}

// --- Numbers on the screen

跳字* 伤害跳字::显示(std::string_view 文字, Vec2 位置, const Res<跳字样式>& 样式, double 延迟) {
	if (!样式 || !准许(样式->重要)) return nullptr;
	if (_空闲单元.empty()) 扩展(单次扩展数量);
	auto& 单元 = *_播放中.emplace_back(std::move(_空闲单元.back()));
	_空闲单元.pop_back();
	单元.开始(文字, 位置, 样式, 延迟, _随机);
	避让(单元);
	set_frame_enabled(true);
	return &单元;
}

// Raises a new number above those that it would cover, but at most by 最多抬高, so that it stays near its fighter. If
// there is no free place, the number goes where it covers the least.
void 伤害跳字::避让(跳字& 新的) {
	constexpr double 最多抬高 = 90, 余量 = 1;
	constexpr int 重要份量 = 10;
	double 已抬高 = 0, 最好 = 0;
	for (int 最少 = std::numeric_limits<int>::max();;) {
		int 遮住 = 0;
		double 下一步 = 0;
		for (std::size_t i = 0; i + 1 < _播放中.size(); i++) {
			const double 高度 = 新的.须抬高(*_播放中[i]);
			if (高度 <= 0) continue;
			if (遮住 == 0) 下一步 = 高度 + 余量;
			遮住 += _播放中[i]->样式().重要 ? 重要份量 : 1;
		}
		if (遮住 <= 最少) 最少 = 遮住, 最好 = 已抬高;
		if (遮住 == 0 || 已抬高 + 下一步 > 最多抬高) break;
		新的.抬高(下一步);
		已抬高 += 下一步;
	}
	新的.抬高(最好 - 已抬高);
}

bool 伤害跳字::准许(bool 重要) {
	if (auto 帧 = tree()->frame_number(); 帧 != _计数帧) _计数帧 = 帧, _本帧普通新增 = _本帧全部新增 = 0;
	int 活跃 = int(_播放中.size());
	bool 可以 = _本帧全部新增 < 每帧全部跳字上限;
	if (重要)
		可以 = 可以 && (活跃 < 最大同时显示数量 || 挤掉普通跳字());
	else
		可以 = 可以 && _本帧普通新增 < 每帧普通跳字上限 && 活跃 < 最大同时显示数量 - 重要跳字保留数量;
	if (可以)
		_本帧全部新增++, _本帧普通新增 += !重要;
	else
		(重要 ? _累计省略重要跳字 : _累计省略普通跳字)++;
	return 可以;
}

bool 伤害跳字::挤掉普通跳字() {
	auto 最早 = std::ranges::find_if(_播放中, [](auto& 单元) { return !单元->样式().重要; });
	if (最早 == _播放中.end()) return false;
	结束(std::size_t(最早 - _播放中.begin()));
	return true;
}

void 伤害跳字::扩展(int 数量) {
	int 现有 = int(_播放中.size() + _空闲单元.size());
	for (数量 = std::min(数量, 最大池大小 - 现有); 数量 > 0; 数量--) _空闲单元.push_back(std::make_unique<跳字>());
}

void 伤害跳字::结束(std::size_t 位次) {
	_空闲单元.push_back(std::move(_播放中[位次]));
	_播放中.erase(_播放中.begin() + std::ptrdiff_t(位次));
}

void 伤害跳字::frame(double delta) {
	提交经验合并();
	for (auto i = _播放中.size(); i-- > 0;)
		if (!_播放中[i]->推进(delta)) 结束(i);
	if (_播放中.empty()) set_frame_enabled(false);
}

void 伤害跳字::draw(Canvas& canvas) {
	for (auto& 单元 : _播放中)
		if (单元->可见()) 单元->draw(canvas);
}

std::optional<Rect> 伤害跳字::drawn_area() const {
	if (_播放中.empty()) return Rect{};
	return {};
}

伤害跳字::统计 伤害跳字::获取对象池统计() const {
	int 活跃 = int(_播放中.size());
	return {
	    .空闲单元 = int(_空闲单元.size()),
	    .活跃单元 = 活跃,
	    .播放中 = 活跃,
	    .最大池大小 = 最大池大小,
	    .最大同时显示 = 最大同时显示数量,
	    .本帧普通新增 = _本帧普通新增,
	    .本帧全部新增 = _本帧全部新增,
	    .累计省略普通跳字 = _累计省略普通跳字,
	    .累计省略重要跳字 = _累计省略重要跳字,
	};
}
