#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/事件系统/事件运行状态.h"
#include "code/事件系统/事件进程.h"
#include "code/事件系统/红色品质保底.h"
#include "code/事件系统/难度限制.h"
#include "code/战斗/分组.h"
#include "code/站点/通用事件宿主.h"
#include "engine/tree/tree.h"

class EncounterSpawnEntry;
class 事件提示;
class 后期经济;
class 宝箱执行;
class 战斗悬赏;
class 本局编排;
class 红色保底;
class 站点执行;
class 遭遇执行;

// Why a checkpoint is to be written, and where the run stands.
struct 事件检查点 {
	int next_event_index = 0;       // index of the event with which a restored run goes on
	int completed_event_index = -1; // index of the planned event that was started most recently
	事件运行上下文 event_context;
	// Empty if a planned event was played, "late_economy_completed" if an extra event was played. With any other reason
	// no event was played, and event_context belongs to the next event.
	Id checkpoint_reason;
};

enum class DefaultSpawnDirection : std::uint8_t { RIGHT, LEFT };
ENUM_NAMES(DefaultSpawnDirection, RIGHT, LEFT)

struct 调试启动结果 : 操作结果 {
	int scheduled_count = 0; // number of enemies
	std::string event_name;
};

// Drives a run: plans its events and plays them one after the other in the battle scene. This class has only the main
// loop and the settings. Each kind of work has a part in a file of its own; all parts share 事件运行状态.
class Event_system : public Node,
                     public 事件进程,
                     public 当前事件,
                     public 难度限制,
                     public 红色品质保底,
                     public 通用事件宿主,
                     public 本局存档参与者 {
public:
	Event_system();
	~Event_system() override;

	Signal<int, int, std::int64_t> 本局事件序列已生成; // 事件数量, 随机事件数量, 随机种子
	Signal<Id, int> 事件阶段完成;
	Signal<const 事件检查点&> 事件检查点就绪;

	// --- The running event
	Res<EncounterEventResource> 获取当前事件资源() const override { return 状态.当前事件; }
	int 获取当前事件运行序号() const { return 状态.当前事件运行序号; }
	std::optional<事件运行上下文> 获取当前事件运行上下文() const override { return 状态.上下文; }
	bool 是否处于敌人已参战的事件() const override;
	bool 是否胜局已定() const override;
	bool 当前事件允许永久货币掉落() const override;
	int 获取本局事件总数() const;

	// --- Entering a battle. Between 开始存档恢复门闩 and 完成存档恢复门闩 the run is prepared or restored, and no
	// event begins.
	void 开始存档恢复门闩();
	void 完成存档恢复门闩(bool 是否成功);
	bool 是否正在等待存档恢复() const { return _存档恢复门闩; }
	void 场景已切换();
	// Checks whether the scene has changed. Call this before a run is set up in a new scene.
	void _sync_scene_context();

	// --- Single events, for tools and tests
	调试启动结果 调试启动事件(Res<EncounterEventResource> 事件资源, Id 调试阶段标识 = "debug");
	void 调试停止当前事件();
	bool 调试事件启动中() const { return _调试事件启动中; }

	// --- Difficulty and plan
	Res<EventDifficultyProfileData> 获取当前难度事件配置() const override { return 当前难度事件配置; }
	std::span<const Res<EventDifficultyProfileData>> 获取可用难度事件配置() const override { return 可用难度事件配置; }
	操作结果 设置当前难度配置(Res<EventDifficultyProfileData> 难度配置);
	操作结果 重新生成本局事件序列(std::int64_t 随机种子 = -1);
	Id 获取当前编排阶段标识() const override { return 状态.当前编排阶段标识; }
	bool 是否难度排除物品(Id 物品标识) const override;
	void 记录本局实际获得物品(const 物品定义& 物品) override;
	红色品质保底配置 获取红色品质保底配置(std::optional<事件运行上下文> 事件上下文 = {}) override;
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	// --- For choice events
	void 关闭通用事件界面() override;
	Task<bool> 执行通用事件伏击(std::vector<Res<EncounterSpawnEntry>> 敌人条目列表) override;
	Task<bool> 播放并等待通用事件普通宝箱(std::vector<Res<物品定义>> 物品列表 = {},
	                                      bool 关闭后保持角色事件停留 = false) override;
	Task<bool> 播放并等待通用事件宝箱配置(Res<ChestRewardProfileData> 奖励配置,
	                                      std::optional<事件运行上下文> 事件上下文 = {}) override;
	操作结果 设置下一场战斗悬赏(Id 悬赏类型, Res<MonsterBountyEventData> 配置) override;
	void 清除下一场战斗悬赏() override;

	// --- For enemies that summon others
	Vec2 获取事件敌人生成位置(double 出生距离覆盖 = 0, Vec2 出生偏移 = {}, bool 朝左 = false);
	bool 注册当前事件召唤敌人(Node2D& 敌人节点);
	bool 请求敌人从屏幕右侧重新进场(Node2D& 敌人节点);

	// --- The parts, public because they call each other
	事件运行状态 状态;
	std::unique_ptr<本局编排> 编排;
	std::unique_ptr<遭遇执行> 遭遇;
	std::unique_ptr<宝箱执行> 宝箱;
	std::unique_ptr<站点执行> 站点;
	std::unique_ptr<战斗悬赏> 悬赏;
	std::unique_ptr<后期经济> 经济;
	std::unique_ptr<红色保底> 保底;
	std::unique_ptr<事件提示> 提示;

	// --- Called by the parts
	// A wait returns false if its scene has ended. The routine that has waited must then end immediately.
	bool 场景令牌有效(std::uint64_t 令牌) const;
	Task<bool> 等待(double 秒数, std::uint64_t 场景令牌); // in game time; a pause stops it
	Task<bool> 等待一帧(std::uint64_t 场景令牌);          // continues in a pause
	事件运行上下文 创建事件运行上下文(int 索引) const;    // for the planned event at 索引
	// The living hero who is furthest ahead, or a fallen one when nobody lives. Events appear ahead of this hero. The
	// party's leader by role may be another hero: see 领队().
	Node2D* 获取领队() const;
	Node2D* 获取存活领队() const;
	Node2D* 获取最后存活角色() const;
	// Finds the node that offers the interface 界面, such as the one that shows panels over the battle. It searches the
	// whole scene: use it when a panel is to be opened, not in every frame.
	template <class 界面> 界面* 查找界面() const {
		Node* 场景 = tree()->current_scene();
		auto 找到 = 场景 ? 场景->first<界面>(Order::DepthFirst, true) : nullptr;
		return 找到 ? 找到 : tree()->root().first<界面>();
	}
	[[gnu::format(printf, 2, 3)]] void 调试日志(const char* 格式, ...) const; // only where 输出调试日志 is on

	// --- Settings
	bool 自动开始事件序列 = true, 等待场上敌人清空后开始 = true, 循环事件序列 = true;
	double 事件完成后等待时间 = 7;
	std::vector<Res<EncounterEventResource>> 事件序列; // played when no plan can be made
	bool 启用本局事件编排 = true;
	Res<EventDifficultyProfileData> 当前难度事件配置;
	std::vector<Res<EventDifficultyProfileData>> 可用难度事件配置;
	std::int64_t 固定随机种子 = 0;
	int 后期经济扫描起始项 = 1, 后期经济扫描事件数量 = 10, 已有设施后继续判定事件数 = 7;
	double 敌人默认出生距离 = 200, 事件前方最小出生距离 = 200, 镜头外额外缓冲距离 = 64;
	DefaultSpawnDirection 默认出生方向 = DefaultSpawnDirection::RIGHT;
	Vec2 敌人默认缩放{3, 3};
	bool 自动关闭敌人状态调试 = true;
	bool 启用身后敌人重新进场 = true;
	double 身后判定距离 = 8, 身后持续时间 = 1, 重新进场屏幕外距离 = 48;
	Id 主角色组名 = 分组::主角色, 敌人组名 = 分组::敌人;
	bool 显示事件提示 = true;
	double 提示淡入时间 = 0.18, 提示停留时间 = 1, 提示淡出时间 = 0.28;
	double 提示顶部偏移 = 64;
	int 提示字体大小 = 26;
	Color 提示文字颜色{1, 0.95, 0.7, 1};
	bool 输出调试日志 = false;

	void frame(double delta) override;
	FIELDS(Event_system, Node, 自动开始事件序列, 等待场上敌人清空后开始, 循环事件序列, 事件完成后等待时间, 事件序列,
	       启用本局事件编排, 当前难度事件配置, 可用难度事件配置, 固定随机种子, 后期经济扫描起始项, 后期经济扫描事件数量,
	       已有设施后继续判定事件数, 敌人默认出生距离, 事件前方最小出生距离, 镜头外额外缓冲距离, 默认出生方向,
	       敌人默认缩放, 自动关闭敌人状态调试, 启用身后敌人重新进场, 身后判定距离, 身后持续时间, 重新进场屏幕外距离,
	       主角色组名, 敌人组名, 显示事件提示, 提示淡入时间, 提示停留时间, 提示淡出时间, 提示顶部偏移, 提示字体大小,
	       提示文字颜色, 输出调试日志)

private:
	// --- Scenes
	void 作废场景令牌();
	bool 场景允许遭遇() const;

	// --- The run: one routine for each scene
	void 排队运行事件序列();
	Task<> 运行事件序列(std::uint64_t 场景令牌);
	Task<bool> 等待队伍就绪(std::uint64_t 场景令牌);
	void 结束已完成的一局(const EncounterEventResource& 最后事件);
	// The shop or forge to be played before the planned event, if there is one.
	Res<EncounterEventResource> 准备额外事件(int 索引);
	std::vector<Res<EncounterEventResource>> 获取有效事件序列() const;
	void 更新当前编排阶段(int 索引);
	void 完成当前编排阶段();
	void 发出检查点(int 下一事件索引, 事件运行上下文 上下文, Id 原因 = {});
	void 记录通关(const EncounterEventResource& 事件资源);
	void 请求胜利结局();

	Task<> 运行调试事件(Res<EncounterEventResource> 事件资源, Id 调试阶段标识, std::uint64_t 场景令牌);

	bool _存档恢复门闩 = false;
	Routine _事件序列; // plays the run in the present scene
	bool _调试事件启动中 = false;
};
