#pragma once
#include "code/核心/本局见闻.h"
#include "code/核心/死亡收益队列.h"
#include "code/核心/玩家提醒.h"
#include "engine/tree/node.h"

enum class 结局状态 : std::uint8_t { 死亡, 胜利 };

struct 击败条目 {
	Ref<Node> 敌人;
	Record 攻击数据;
};

// The player's settings, as they are passed to listeners.
struct 设置配置 {
	double 音乐音量 = 0.6, 音效音量 = 1;
	bool 自动倍速启用 = true, 基础倍率启用 = false, 轻量crt效果启用 = false, 自动休整启用 = false;
	bool 自动装备圣遗物启用 = true, 震动开关 = true, 启用后排视野镜 = true;
	bool operator==(const 设置配置&) const = default;
};

// Stores the player's settings, ends runs, pays the rewards of dead enemies (a few in each frame), and has the signals
// that concern the whole game. It is paused together with the battle. Its fields are set in data/Game.yaml, for all
// players.
class Game : public Node, public 玩家提醒, public 击败播报 {
public:
	Signal<Node&, const Record&> 敌人死亡; // sent at the death; 敌人被击败 follows when the rewards are paid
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

	// --- Settings: only change them with these functions
	const 设置配置& 获取设置配置() const { return _设置; }
	void 设置音乐音量(double 音量) { 改音量(&设置配置::音乐音量, 音量); }
	void 设置音效音量(double 音量) { 改音量(&设置配置::音效音量, 音量); }
	void 设置自动倍速启用(bool 启用);
	void 设置基础倍率启用(bool 启用) { 改开关(&设置配置::基础倍率启用, 启用, &基础倍率设置变化); }
	void 设置轻量crt效果启用(bool 启用) { 改开关(&设置配置::轻量crt效果启用, 启用, &轻量crt效果设置变化); }
	void 设置自动休整启用(bool 启用) { 改开关(&设置配置::自动休整启用, 启用); }
	void 设置自动装备圣遗物启用(bool 启用) { 改开关(&设置配置::自动装备圣遗物启用, 启用); }
	void 设置震动开关(bool 启用) { 改开关(&设置配置::震动开关, 启用); }
	void 设置后排视野镜启用(bool 启用) { 改开关(&设置配置::启用后排视野镜, 启用, &后排视野镜开关变化); }
	bool 获取基础倍率启用() const { return _设置.基础倍率启用; }
	bool 是否启用轻量crt效果() const { return _设置.轻量crt效果启用; }

	// --- The end of a run; only the first request counts, later ones return false
	bool 尝试请求进入结局(结局状态 状态);
	void 重置结局请求状态() { _结局已请求 = false; }
	bool 是否已请求结局() const { return _结局已请求; }

	// --- Dead enemies
	// False if the queue can't take this enemy: then the enemy must pay its rewards itself, immediately.
	bool 提交敌人死亡收益结算(Node& 敌人, const Record& 攻击数据) { return _死亡收益.提交(敌人, 攻击数据); }
	bool 是否有待处理死亡收益结算() const { return _死亡收益.是否有待处理(); }
	死亡收益统计 获取死亡收益队列调试统计() const { return _死亡收益.获取统计(); }
	bool 重置死亡收益队列调试统计() { return _死亡收益.重置统计(); }
	void 提交敌人被击败(Node& 敌人, const Record& 攻击数据);
	bool 是否有待处理敌人击败批次() const { return _正在发送击败批次 || !_待发送击败.empty(); }

	// --- Feedback
	void 触发震动(double 相机强度, double 手机强度);
	void 触发手机震动(double 强度) { 手机震动(强度); }
	void 触发裂地斩震动() { 触发震动(1.5, 0.35); }
	void 触发主角色死亡震动() { 触发震动(1, 0.15); }
	void 同步自动倍速请求();
	void 同步倍速实际状态(bool 已启用, double 当前倍速) { 倍速状态变化(已启用, std::max(当前倍速, 0.0)); }
	void 播放寒暄文本(const std::string& 文本);
	bool 是否已配置评价直链() const;
	bool 打开TapTap评价();

	bool 是否启用调试模式() const { return _调试模式; }
	void 设置调试模式(bool 启用);

	// --- Settings of a build. Passwords and keys of the services are in 平台凭据.h.
	bool 跳过TapTap登录验证 = false; // only for phones with the plug-in; on other devices nobody has to log in
	std::string TapTap游玩天数排行榜ID, TapTap击败敌人排行榜ID, TapTap单次最高伤害排行榜ID; // empty: nothing is sent
	std::string TapTap评价直链;
	bool 启用友盟统计 = true, 友盟自动正式初始化 = true;
	std::string 友盟渠道 = "Umeng";
	bool 启用AdUp广告 = true;
	int 每帧死亡收益最大结算数 = 2; // 1 or 2
	double 每帧死亡收益预算毫秒 = 1;

	void enter() override;
	void frame(double delta) override;
	FIELDS(Game, Node, 跳过TapTap登录验证, TapTap游玩天数排行榜ID, TapTap击败敌人排行榜ID, TapTap单次最高伤害排行榜ID,
	       TapTap评价直链, 启用友盟统计, 友盟自动正式初始化, 友盟渠道, 启用AdUp广告, 每帧死亡收益最大结算数,
	       每帧死亡收益预算毫秒)

private:
	void 读取设置();
	void 排队写入设置();
	void 写入设置();
	void 改音量(double 设置配置::*音量, double 数值);
	bool 改开关(bool 设置配置::*开关, bool 启用, const Signal<bool>* 单独信号 = nullptr);

	void 发送击败批次();
	void 计入连杀();
	void 震动手机(double 强度);
	Task<> 连续震动(int 毫秒, int 次数);
	void 连接事件进程();
	void 暂停自动倍速(bool 是否);

	设置配置 _设置;
	bool _设置待写入 = false;
	bool _结局已请求 = false, _调试模式 = false;

	死亡收益队列 _死亡收益;
	std::vector<击败条目> _待发送击败;
	bool _正在发送击败批次 = false;

	double _连杀窗口剩余秒数 = 0;
	int _连杀窗口内击杀数 = 0;
	std::int64_t _上次震动毫秒 = 0;
	bool _自动倍速因事件暂停 = false;
};
