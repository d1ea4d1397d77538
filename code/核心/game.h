#pragma once
#include "code/战斗/hit_result.h"
#include "code/核心/本局见闻.h"
#include "code/核心/玩家提醒.h"
#include "engine/tree/node.h"

enum class 结局状态 : std::uint8_t { 死亡, 胜利 };

struct 击败条目 {
	Ref<Node> 敌人;
	Record 攻击数据;
};

// An enemy whose death pays. Game asks for it a few frames after the death at the latest.
class 可结算死亡收益 {
public:
	virtual ~可结算死亡收益() = default;
	virtual void 结算排队死亡收益(const Record& 攻击数据) = 0;
};

// What the player has set, as listeners are told it.
struct 设置配置 {
	double 音乐音量 = 0.6, 音效音量 = 1;
	bool 自动倍速启用 = true, 基础倍率启用 = false, 轻量crt效果启用 = false, 自动休整启用 = false;
	bool 自动装备圣遗物启用 = true, 震动开关 = true, 启用后排视野镜 = true;
	bool operator==(const 设置配置&) const = default;
};

// The player's settings, the end of a run, rewards of dead enemies a few in each frame, and signals that concern the
// whole game.
class Game : public Node, public 玩家提醒, public 击败播报 {
public:
	Signal<Node&, const Record&> 敌人死亡; // at once; 敌人被击败 comes when it has paid
	Signal<std::span<const 击败条目>> 敌人被击败批次;
	Signal<int> 我方伤害跳出;
	Signal<bool> 调试模式变化;
	Signal<结局状态> 请求进入结局;
	Signal<const 设置配置&> 设置配置变化;
	Signal<bool> 自动倍速设置变化, 基础倍率设置变化, 轻量crt效果设置变化, 后排视野镜开关变化;
	Signal<bool> 请求设置倍速;
	Signal<bool, double> 倍速状态变化;
	Signal<const std::string&> 请求播放寒暄文本;
	Signal<double> 相机震动, 手机震动;

	// --- Settings: read them here, change them with these
	const 设置配置& 获取设置配置() const { return _设置; }
	void 设置音乐音量(double 音量);
	void 设置音效音量(double 音量);
	void 设置自动倍速启用(bool 启用);
	void 设置基础倍率启用(bool 启用);
	void 设置轻量crt效果启用(bool 启用);
	void 设置自动休整启用(bool 启用);
	void 设置自动装备圣遗物启用(bool 启用);
	void 设置震动开关(bool 启用);
	void 设置后排视野镜启用(bool 启用);
	bool 获取基础倍率启用() const { return _设置.基础倍率启用; }
	bool 是否启用轻量crt效果() const { return _设置.轻量crt效果启用; }

	// --- The end of a run, once
	bool 尝试请求进入结局(结局状态 状态);
	void 重置结局请求状态() { _结局已请求 = false; }
	bool 是否已请求结局() const { return _结局已请求; }

	// --- Dead enemies
	bool 提交敌人死亡收益结算(Node& 敌人, const Record& 攻击数据);
	bool 是否有待处理死亡收益结算() const;
	void 提交敌人被击败(Node& 敌人, const Record& 攻击数据);
	bool 是否有待处理敌人击败批次() const;

	// --- Feedback
	void 触发震动(double 相机强度, double 手机强度);
	void 触发手机震动(double 强度) { 手机震动(强度); }
	void 触发裂地斩震动() { 触发震动(1.5, 0.35); }
	void 触发主角色死亡震动() { 触发震动(1, 0.15); }
	void 同步自动倍速请求();
	void 同步倍速实际状态(bool 已启用, double 当前倍速);
	void 播放寒暄文本(const std::string& 文本);

	bool 是否启用调试模式() const { return _调试模式; }

	FIELDS(Game, Node)

private:
	设置配置 _设置;
	bool _结局已请求 = false, _调试模式 = false;
};
