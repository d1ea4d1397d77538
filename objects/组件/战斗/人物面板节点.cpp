#include "objects/组件/战斗/人物面板节点.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/主角色.h"
#include "code/物品/equip_node.h"
#include "code/玩家数据/character_definition_data.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/战斗/人物头像框.h"
#include "objects/组件/战斗/人物说明栏.h"
#include "objects/组件/战斗/经验条.h"
#include "objects/组件/背包/装备栏.h"

DEFINE_FIELDS(人物面板节点, field_range("面板切换时长", 0.05, 1), field_range("面板滑动额外距离", 0, 600),
              field_range("面板透明过渡时长比例", 0.1, 1), field_range("首次透明过渡加速倍率", 0.1, 1),
              field_range("角色切换时长", 0.1, 1), field_range("角色切换滑动距离", 40, 400))

namespace {
constexpr double 绑定重试间隔 = 1;
constexpr double 最短淡化 = 0.04;
}

void 人物面板节点::ready() {
	整理各套();
	if (切换人物按钮) 切换人物按钮->pressed.connect(*this, &人物面板节点::切换到下一个角色);
	隐藏(_套[1]);
	应用当前面板(_套[0]);
	尝试绑定();
}

void 人物面板节点::整理各套() {
	auto 补上 = [&]<class T>(Ref<T>& 控件, Id 名称) {
		if (!控件) 控件 = child<T>(名称);
	};
	补上(人物头像框, "人物头像框");
	补上(人物头像框2, "人物头像框2");
	补上(人物说明栏, "人物说明栏");
	补上(人物说明栏2, "人物说明栏2");
	补上(人物装备栏, "装备栏");
	补上(人物装备栏2, "装备栏2");
	补上(切换人物按钮, "切换人物按钮");
	_套[0] = {人物头像框, 人物说明栏, 人物装备栏, {}, 初始显示装备栏 && 人物装备栏};
	_套[1] = {人物头像框2, 人物说明栏2, 人物装备栏2, {}, false};
	for (int 索引 = 0; auto& 一套 : _套) {
		if (一套.头像) {
			一套.头像->pointer_mode = PointerMode::Stop;
			一套.头像->pointed.connect(*this, &人物面板节点::头像按下, 索引);
		}
		if (一套.说明) 一套.说明->pointer_mode = PointerMode::Ignore;
		if (一套.装备) 一套.装备->pointer_mode = PointerMode::Pass;
		索引++;
	}
}

// --- Heroes

int 人物面板节点::就绪数量() const { return int(std::ranges::count_if(_套, &套::就绪)); }

void 人物面板节点::frame(double delta) {
	if (就绪数量() >= int(std::min(角色定义列表.size(), _套.size()))) return;
	_绑定重试冷却 -= delta;
	if (_绑定重试冷却 > 0) return;
	_绑定重试冷却 = 绑定重试间隔;
	尝试绑定();
}

void 人物面板节点::尝试绑定() {
	for (std::size_t i = 0; i < _套.size(); i++) {
		auto& 一套 = _套[i];
		一套.角色 = nullptr;
		auto 定义 = i < 角色定义列表.size() ? 角色定义列表[i].get() : nullptr;
		if (!定义 || !一套.头像 || !一套.说明) continue;
		一套.头像->设置头像纹理(定义->头像纹理);
		auto 角色 = 主角色::查找(*tree(), 定义->稳定ID);
		if (!角色) {
			隐藏(一套);
			continue;
		}
		一套.角色 = 角色;
		一套.说明->绑定角色(角色);
		一套.头像->绑定投喂目标角色(角色);
		绑定装备栏(一套);
	}
	if (切换人物按钮) 切换人物按钮->set_visible(就绪数量() > 1);
	if (面板经验条) 面板经验条->set_visible(就绪数量() > 0);
	if (!_套[std::size_t(_当前角色索引)].就绪()) {
		_翻面动画.stop();
		_角色切换动画.stop();
		auto 首个 = std::ranges::find_if(_套, &套::就绪);
		if (首个 == _套.end()) return;
		_当前角色索引 = int(首个 - _套.begin());
	}
	auto& 当前 = _套[std::size_t(_当前角色索引)];
	for (auto& 一套 : _套)
		if (&一套 != &当前) 隐藏(一套);
	if (!_角色切换动画.running() && !_翻面动画.running()) 应用当前面板(当前);
	if (面板经验条) 面板经验条->绑定角色(当前.角色.get());
	显示下一个头像();
}

void 人物面板节点::绑定装备栏(套& 一套) {
	auto 装备 = 一套.就绪() ? dynamic_cast<EquipNode*>(一套.角色->获取装备组件()) : nullptr;
	if (一套.装备 && 装备 && 一套.装备->当前监听装备节点() != 装备) 一套.装备->bind_equip_node(装备);
}

// --- Display

Control* 人物面板节点::套::当前面板() const {
	if (显示装备栏 && 装备) return 装备.get();
	return 说明.get();
}

void 人物面板节点::放回(Control* 控件, bool 可见) {
	if (!控件) return;
	控件->set_shift({});
	控件->tint.a = 1;
	控件->set_visible(可见);
}

void 人物面板节点::隐藏(const 套& 一套) {
	放回(一套.头像.get(), false);
	放回(一套.说明.get(), false);
	放回(一套.装备.get(), false);
}

void 人物面板节点::应用当前面板(const 套& 一套) {
	Control* 面板 = 一套.当前面板();
	放回(一套.头像.get(), true);
	放回(一套.说明.get(), 面板 == 一套.说明.get());
	放回(一套.装备.get(), 面板 == 一套.装备.get());
}

void 人物面板节点::显示下一个头像() {
	int 下一个 = 下一个角色();
	if (切换人物头像 && 下一个 >= 0) 切换人物头像->set_picture(角色定义列表[std::size_t(下一个)]->头像纹理);
}

// --- A tap on the portrait switches between the hero's numbers and his equipment. The numbers leave to the left, the
// equipment to the right

void 人物面板节点::头像按下(InputEvent& event, int 索引) {
	if (event.kind == InputEvent::Kind::Move) return event.handle();
	if (event.kind != InputEvent::Kind::Press || !event.main_button()) return;
	if (_角色切换动画.running() || 索引 != _当前角色索引) return;
	播放按钮音效(*this);
	event.handle();
	翻面();
}

void 人物面板节点::翻面() {
	int 索引 = _当前角色索引;
	auto& 一套 = _套[std::size_t(索引)];
	if (_翻面动画.running() || !一套.说明 || !一套.装备) return;
	Control &说明 = *一套.说明, &装备 = *一套.装备;
	Vec2 距离{std::max(说明.size().x, 装备.size().x) + 面板滑动额外距离, 0};
	double 淡化 = 面板切换时长 * 面板透明过渡时长比例;
	if (!_是否已经切换过面板) 淡化 *= 首次透明过渡加速倍率;
	淡化 = std::max(淡化, 最短淡化);

	bool 到装备 = 一套.显示装备栏 = !一套.显示装备栏;
	放回(&说明, true);
	放回(&装备, true);
	_翻面动画 = tween(*this).ease(Ease::CubicOut);
	auto 滑动 = [&](Control& 控件, Vec2 让开位置, bool 进来) {
		_翻面动画.to(控件, "shift", 进来 ? Vec2{} : 让开位置, 面板切换时长).from(进来 ? 让开位置 : Vec2{});
		_翻面动画.to(控件, "tint.a", 进来 ? 1 : 0, 淡化).from(进来 ? 0 : 1);
	};
	滑动(说明, -距离, !到装备);
	滑动(装备, 距离, 到装备);
	_翻面动画.then().call([this, 索引] {
		_是否已经切换过面板 = true;
		应用当前面板(_套[std::size_t(索引)]);
	});
	if (到装备) 装备栏已展示(索引);
}

// --- Change of the hero: the old one leaves to the left, then the new one comes from the right

int 人物面板节点::下一个角色() const {
	int 总数 = int(_套.size());
	for (int 步 = 1; 步 < 总数; 步++)
		if (int 索引 = (_当前角色索引 + 步) % 总数; _套[std::size_t(索引)].就绪()) return 索引;
	return -1;
}

void 人物面板节点::切换到下一个角色() { 切换到角色索引(下一个角色()); }

void 人物面板节点::切换到角色索引(int 目标索引) {
	if (目标索引 < 0 || 目标索引 >= int(_套.size()) || 目标索引 == _当前角色索引 || _角色切换动画.running()) return;
	auto &原先 = _套[std::size_t(_当前角色索引)], &目标 = _套[std::size_t(目标索引)];
	if (!目标.就绪()) return;
	_翻面动画.stop();
	应用当前面板(原先);
	应用当前面板(目标);
	_当前角色索引 = 目标索引;
	绑定装备栏(目标);
	if (面板经验条) 面板经验条->绑定角色(目标.角色.get());

	Vec2 距离{角色切换滑动距离, 0};
	double 离开时长 = 角色切换时长 / 2;
	_角色切换动画 = tween(*this);
	for (Control* 控件 : {static_cast<Control*>(原先.头像.get()), 原先.当前面板()}) {
		_角色切换动画.to(*控件, "shift", -距离, 离开时长).ease(Ease::CubicIn);
		_角色切换动画.to(*控件, "tint.a", 0, 离开时长).ease(Ease::CubicIn);
	}
	_角色切换动画.then().call([&原先] { 隐藏(原先); });
	for (Control* 控件 : {static_cast<Control*>(目标.头像.get()), 目标.当前面板()}) {
		控件->set_shift(距离);
		控件->tint.a = 0;
		_角色切换动画.to(*控件, "shift", Vec2{}, 角色切换时长).ease(Ease::CubicOut);
		_角色切换动画.to(*控件, "tint.a", 1, 角色切换时长).ease(Ease::CubicOut);
	}
	_角色切换动画.then().call([this] { 结束角色切换(); });
}

void 人物面板节点::结束角色切换() {
	auto& 当前 = _套[std::size_t(_当前角色索引)];
	应用当前面板(当前);
	显示下一个头像();
	if (auto 角色 = 当前.角色.alive()) 当前显示角色变化(*角色);
}
