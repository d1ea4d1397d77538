#pragma once
#include "code/图鉴/敌人图鉴.h"
#include "code/图鉴/物品图鉴.h"
#include "code/物品/物品定义.h"
#include "engine/tree/node.h"

class PackedScene;

enum class 图鉴分类 : std::uint8_t { 奇迹物, 圣遗物, 武器, 防具, 敌人 };
ENUM_NAMES(图鉴分类, 奇迹物, 圣遗物, 武器, 防具, 敌人)

struct 图鉴条目 {
	Id 标识; // "item:木剑", "enemy:史莱姆"
	std::string 名称, 详细文本;
	Res<Picture> 纹理;
	std::optional<稀有度> 品质; // of items
	Res<PackedScene> 敌人场景;  // of enemies
	bool 已发现 = false;

	// What the player may read about the entry so far.
	std::string 可见名称() const { return 已发现 ? 名称 : "???"; }
	std::string 可见文本() const { return 已发现 ? 详细文本 : "尚未发现该条目。"; }
};

struct 图鉴计数 {
	int 已发现 = 0, 总数 = 0;
};

// Everything that the player can discover, and what was discovered in any run so far. The entries are made once, from
// the item catalogue and the kinds of enemies. Enemies of one group share an entry.
class CodexSystem : public Node, public 敌人图鉴, public 物品图鉴 {
public:
	Signal<const 图鉴条目&> 图鉴条目发现; // emitted only when an entry is discovered for the first time

	// --- Discoveries. Each returns false if there is no entry.
	bool 注册敌人发现(const EncounterSpawnEntry& 条目) override;
	bool 发现物品(const 物品定义& 物品) override;
	bool 发现条目(Id 标识);

	// --- Entries. Pointers to them stay valid.
	std::span<const 图鉴条目> 获取分类条目(图鉴分类 分类); // sorted by name
	图鉴计数 获取分类发现计数(图鉴分类 分类);
	const 图鉴条目* 获取条目(Id 标识) { return 查找(标识); } // null if there is none

	void enter() override;
	FIELDS(CodexSystem, Node)

private:
	// Maps each member of a group of enemies to the member that represents the group.
	using 别名表 = std::vector<std::pair<Id, Id>>;

	void 启动();
	void 登记物品();
	别名表 登记敌人();
	void 编目(const 别名表& 别名);
	void 读取发现();
	void 保存发现();
	图鉴条目* 查找(Id 标识);
	std::vector<图鉴条目>& 列表(图鉴分类 分类) { return _分类条目[std::size_t(分类)]; }

	bool _已启动 = false, _待保存 = false;
	std::array<std::vector<图鉴条目>, 5> _分类条目;
	std::unordered_map<Id, 图鉴条目*> _按标识; // contains also the ids of enemies that share an entry
	// As saved in the profile; may contain ids that this version of the game doesn't have
	std::vector<std::string> _发现标识;
};
