#include "code/状态系统/burn_vfx_pool.h"
#include "engine/draw/particles.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(BurnVfxPool, field_range("初始池大小", 1, 200), field_range("单次扩展数量", 1, 100),
              field_range("最大池大小", 1, 500), field_range("出现过渡时长", 0, 2), field_range("消失过渡时长", 0, 3))
DEFINE_FIELDS(BurnVfxPool::统计)

BurnVfxPool::BurnVfxPool() = default;
BurnVfxPool::~BurnVfxPool() = default;

void BurnVfxPool::ready() {
	最大池大小 = std::max(最大池大小, 初始池大小);
	扩展(初始池大小);
}

void BurnVfxPool::扩展(int 数量) {
	if (!灼烧特效场景) return;
	for (数量 = std::min(数量, 最大池大小 - 管理数量()); 数量 > 0; 数量--)
		if (auto 特效 = 灼烧特效场景->make<Particles>()) _闲置.push_back(std::move(特效));
}

Particles* BurnVfxPool::附加灼烧特效(Node2D& 角色) {
	清理();
	if (auto 已有 = 查找(角色.object_id())) {
		if (std::exchange(已有->消失中, false)) {
			已有->特效->set_emitting(true);
			淡入(*已有);
		}
		return 已有->特效.get();
	}
	if (_闲置.empty()) 扩展(单次扩展数量);
	if (_闲置.empty()) return nullptr;

	auto 取出 = std::move(_闲置.back());
	_闲置.pop_back();
	取出->set_position(人物图像中心偏移);
	取出->self_tint.a = 0;
	Particles& 特效 = 角色.add(std::move(取出));
	特效.restart();
	特效.reset_interpolation();
	淡入(_借出.emplace_back(借出{角色, 特效}));
	return &特效;
}

void BurnVfxPool::移除灼烧特效(const Node2D& 角色) { 按实例ID移除(角色.object_id()); }

void BurnVfxPool::按实例ID移除(ObjectId 角色标识) {
	清理();
	auto 项 = 查找(角色标识);
	if (!项 || 项->消失中) return;
	项->消失中 = true;
	项->特效->set_emitting(false);
	项->过渡.stop();
	auto 特效标识 = 项->特效.object_id();
	if (消失过渡时长 <= 0) return 收回(特效标识);
	项->过渡 = tween(*this);
	项->过渡.to(*项->特效, "self_tint.a", 0, 消失过渡时长).ease(Ease::QuadIn);
	项->过渡.then().call([this, 特效标识] { 收回(特效标识); });
}

void BurnVfxPool::淡入(借出& 项) {
	项.过渡.stop();
	auto& 不透明度 = 项.特效->self_tint.a;
	if (出现过渡时长 <= 0) {
		不透明度 = 1;
		return;
	}
	constexpr double 几乎不透明 = 0.999;
	if (不透明度 >= 几乎不透明) 不透明度 = 0;
	项.过渡 = tween(*this);
	项.过渡.to(*项.特效, "self_tint.a", 1, 出现过渡时长).ease(Ease::QuadOut);
}

BurnVfxPool::借出* BurnVfxPool::查找(ObjectId 角色标识) {
	auto 找到 = std::ranges::find(_借出, 角色标识, [](const 借出& 项) { return 项.角色.object_id(); });
	return 找到 == _借出.end() ? nullptr : &*找到;
}

void BurnVfxPool::收回(ObjectId 特效标识) {
	auto 找到 = std::ranges::find(_借出, 特效标识, [](const 借出& 项) { return 项.特效.object_id(); });
	if (找到 == _借出.end()) return;
	停放(*找到);
	_借出.erase(找到);
}

void BurnVfxPool::停放(借出& 项) {
	项.过渡.stop();
	auto 特效 = 项.特效.alive();
	if (!特效 || !特效->detach().release()) return;
	特效->set_emitting(false);
	特效->self_tint.a = 1;
	_闲置.emplace_back(特效);
}

// Takes back the flames of fighters who are gone. If such a fighter has not been freed yet, his flames still exist, and
// other fighters can get them.
void BurnVfxPool::清理() {
	std::erase_if(_借出, [this](借出& 项) {
		if (项.特效.alive() && 项.角色.alive() && 项.特效->in_tree()) return false;
		停放(项);
		return true;
	});
}

BurnVfxPool::统计 BurnVfxPool::获取对象池统计() {
	清理();
	int 消失中 = int(std::ranges::count(_借出, true, &借出::消失中));
	return {int(_闲置.size()), int(_借出.size()) - 消失中, 消失中, 管理数量(), 初始池大小, 最大池大小};
}
