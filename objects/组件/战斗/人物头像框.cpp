#include "objects/组件/战斗/人物头像框.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/分组.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "engine/draw/material.h"
#include "engine/tree/tree.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/背包/装备栏.h"

DEFINE_FIELDS(人物头像框)

void 人物头像框::enter() { join_group(投放组::消耗品); }

void 人物头像框::ready() {
	if (!头像图像) 头像图像 = first<PictureBox>();
	if (!_默认头像 && 头像图像) _默认头像 = 头像图像->picture();
}

// --- The hero on display

void 人物头像框::绑定角色(主角色* 角色) {
	绑定投喂目标角色(角色);
	设置头像(nullptr);
}

void 人物头像框::绑定投喂目标角色(主角色* 角色) {
	if (_绑定.绑定(角色)) 重新连接();
}

void 人物头像框::重新连接() {
	auto 角色 = _绑定.角色();
	if (Stats* 属性 = 角色 ? 角色->属性节点.get() : nullptr) {
		_绑定.听(属性->血量变化, &人物头像框::刷新阵亡显示);
		_绑定.听(属性->等待休息站复活状态变化, &人物头像框::刷新阵亡显示);
	}
	刷新阵亡显示();
}

void 人物头像框::设置头像纹理(Res<Picture> 纹理) {
	if (!纹理 || !头像图像) return;
	_默认头像 = std::move(纹理);
	设置头像(nullptr);
}

void 人物头像框::设置头像(const Res<Picture>& 纹理) {
	if (!头像图像) return;
	头像图像->set_picture(纹理 ? 纹理 : _默认头像);
	头像图像->set_visible(bool(头像图像->picture()));
}

// --- The fallen hero

// True if the run has two heroes, even after one of them is gone for good.
bool 人物头像框::是双人局() const {
	if (!in_tree()) return false;
	auto 目录 = singleton<ItemDic>(*this);
	return tree()->group_size(分组::主角色) > 1 || (目录 && 目录->获取本局出战角色().size() > 1);
}

void 人物头像框::刷新阵亡显示() {
	auto 角色 = _绑定.角色();
	Stats* 属性 = 角色 ? 角色->属性节点.get() : nullptr;
	_阵亡显示 = 属性 && !属性->是否存活() && 是双人局();
	auto 灰 = [&](float 亮度) { return _阵亡显示 ? Color{亮度, 亮度, 亮度} : Color(); };
	self_tint = 灰(0.65f);
	if (头像图像) 头像图像->self_tint = 灰(0.8f);
	material = _阵亡显示 ? 阵亡灰度材质 : nullptr;
	阵亡显示变化(_阵亡显示);
}

// --- Items dropped on the portrait. If the portrait has no hero yet, it gets the party's first hero now

主角色* 人物头像框::投放目标角色() {
	if (_绑定.查找()) 重新连接();
	return _绑定.角色();
}

// The hero's equipment bar. It puts on equipment that is dropped on the portrait, even while the bar is hidden.
装备栏* 人物头像框::所属装备栏() {
	auto 角色 = 投放目标角色();
	auto 装备 = 角色 ? dynamic_cast<EquipNode*>(角色->获取装备组件()) : nullptr;
	return 装备 ? 装备栏::查找(*tree(), *装备) : nullptr;
}

bool 人物头像框::可以接收(const 投放物& 物) {
	if (物.内容.物品.as<EquipmentResource>()) return 所属装备栏();
	return 消耗品投放目标::可以接收(物);
}

投放结果 人物头像框::尝试接收(const 投放物& 物) {
	if (!物.内容.物品.as<EquipmentResource>()) return 消耗品投放目标::尝试接收(物);
	auto 栏 = 所属装备栏();
	return 栏 ? 栏->尝试接收({物.内容}) : 失败<投放结果>("not_accepted");
}
