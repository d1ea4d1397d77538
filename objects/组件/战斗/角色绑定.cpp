/*
 * Finds heroes by path, party or definition, and ends the connections to the former hero when
 * another is bound.
 */
#include "objects/组件/战斗/角色绑定.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/玩家数据/character_definition_data.h"

主角色* 查找英雄(const Node& 显示, const std::string& 路径, Id 组名, const Res<CharacterDefinitionData>& 定义) {
	if (!路径.empty())
		if (auto 指定 = 显示.find<主角色>(路径)) return 指定;
	for (主角色& 角色 : 全队(*显示.tree(), 组名))
		if (!定义 || 角色.获取存档角色标识() == 定义->稳定ID) return &角色;
	return nullptr;
}

bool 角色绑定::绑定(主角色* 角色) {
	// For null the test is empty(), not alive(): a reference to a hero who no longer exists must
	// still be cleared, and counts as a change.
	if (角色 ? _角色.alive() == 角色 : _角色.empty()) return false;
	ConnectionBase::end_all(*this);
	_角色 = 角色;
	return true;
}

bool 角色绑定::查找(const std::string& 路径) {
	if (角色()) return false;
	Tree* 树 = _显示.tree();
	if (!树) return 绑定(nullptr);
	if (!路径.empty())
		for (Node* 起点 : {&_显示, 树->current_scene(), &树->root()})
			if (auto 找到 = 起点 ? 起点->find<主角色>(路径) : nullptr) return 绑定(找到);
	return 绑定(全队(*树).第一个());
}
