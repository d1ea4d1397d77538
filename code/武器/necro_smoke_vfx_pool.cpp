/*
 * Lends smoke puffs and takes them back when they signal that they are done. A puff is owned by
 * the idle list or, while shown, by its parent node; the lent list only refers to it. Idle and
 * living lent puffs together count towards the maximum size. Flight behaviours and materials are
 * made once per distinct setting and then shared.
 */
#include "code/武器/necro_smoke_vfx_pool.h"
#include "code/武器/死灵黑烟.h"
#include "engine/draw/material.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(NecroSmokeVfxPool, field_range("初始池大小", 0, 64), field_range("单次扩展数量", 1, 64),
              field_range("最大池大小", 1, 200))
DEFINE_FIELDS(NecroSmokeVfxPool::统计)

NecroSmokeVfxPool::NecroSmokeVfxPool() = default;
NecroSmokeVfxPool::~NecroSmokeVfxPool() = default;

void NecroSmokeVfxPool::ready() { 扩展(黑烟场景, 初始池大小); }

bool NecroSmokeVfxPool::生成黑烟(const Res<PackedScene>& 目标场景, Node& 挂载父节点, Vec2 全局位置,
                                 const 黑烟配置& 配置) {
	// The parent is checked first, so that no puff is taken out for a node that is being freed.
	auto 取得 = 挂载父节点.freeing() ? nullptr : 取出(目标场景);
	if (!取得) return false;
	auto& 特效 = 挂载父节点.add(std::move(取得));
	_借出.push_back(特效);
	特效.设置黑烟配置(配置);
	特效.激活(全局位置);
	return true;
}

std::unique_ptr<死灵黑烟> NecroSmokeVfxPool::取出(const Res<PackedScene>& 场景) {
	if (!场景) return nullptr;
	auto 查找 = [&] { return std::ranges::find(_闲置, 场景->path(), [](auto& 特效) { return 特效->scene_path(); }); };
	auto 找到 = 查找();
	if (找到 == _闲置.end()) {
		扩展(场景, 单次扩展数量);
		// Searched again, because growing the list invalidates the iterator and may have added
		// nothing.
		找到 = 查找();
	}
	if (找到 == _闲置.end()) return nullptr;
	auto 特效 = std::move(*找到);
	_闲置.erase(找到);
	return 特效;
}

void NecroSmokeVfxPool::扩展(const Res<PackedScene>& 场景, int 数量) {
	if (!场景) return;
	// With a maximum of 200 and 195 managed, a request for 8 makes 5. A full or overfull pool
	// makes none, even if its idle puffs belong to other scenes.
	for (数量 = std::min(数量, 最大池大小 - 管理数量()); 数量 > 0; 数量--) {
		auto 特效 = 场景->make<死灵黑烟>();
		if (!特效) return;
		特效->池托管 = true;
		特效->需要回收.connect(*this, &NecroSmokeVfxPool::回收特效);
		_闲置.push_back(std::move(特效));
	}
}

void NecroSmokeVfxPool::回收特效(死灵黑烟& 特效) {
	std::erase(_借出, &特效);
	// Ownership moves from the parent back to the idle list. If detaching yields nothing, the puff
	// isn't stored, since the pool wouldn't own it.
	if (特效.detach().release()) _闲置.emplace_back(&特效);
}

// Forgets puffs that were freed together with their parent, then counts the others.
int NecroSmokeVfxPool::管理数量() {
	std::erase_if(_借出, [](auto& 特效) { return !特效.alive(); });
	return int(_闲置.size() + _借出.size());
}

NecroSmokeVfxPool::统计 NecroSmokeVfxPool::获取对象池统计() {
	int 管理 = 管理数量();
	return {int(_闲置.size()), 管理, 初始池大小, 最大池大小};
}

Res<ParticleFlight> NecroSmokeVfxPool::获取飞行方式(const 黑烟形态& 形态) {
	// A linear search by value: equal shapes get the same object.
	for (auto& [已有, 飞行] : _飞行方式)
		if (已有 == 形态) return 飞行;
	return _飞行方式.emplace_back(形态, 形态.创建飞行方式()).second;
}

Res<Material> NecroSmokeVfxPool::获取材质(const 黑烟消散& 消散) {
	for (auto& [已有, 材质] : _材质)
		if (已有 == 消散) return 材质;
	return _材质.emplace_back(消散, 消散.创建材质()).second;
}
