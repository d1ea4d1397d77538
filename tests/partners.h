#pragma once
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/奇迹系统/奇迹栏.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/平台服务/TapTap桥接.h"
#include "code/平台服务/友盟桥接.h"
#include "code/平台服务/广告桥接.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/技能释放者.h"
#include "code/物品/equipment_resource.h"
#include "code/物品/item_resource.h"
#include "code/物品/物品目录.h"
#include "code/物品/背包.h"
#include "code/物品/装备组件.h"
#include "engine/system/json.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/升级请求队列.h"
#include "objects/组件/战斗/弹窗.h"

// --- Stand-ins for the parts that a fighter calls before and after a hit. They do nothing. A test derives from one of
// them and overrides the functions that it tests.

class 安静技能 : public 技能释放者 {
public:
	void 处理造成伤害前(Node&, Record&) override {}
	void 通知造成有效命中(Node&, const Record&, const HitResult&) override {}
	void 通知完全免伤拦截(const Record&, const HitResult&) override {}
	void 设置施法锁定来源(Id, bool) override {}
	void 设置事件暂停(bool) override {}
};

class 安静装备 : public 装备组件 {
public:
	void 处理拥有者受击前(Record&) override {}
	void 处理拥有者受击后(Record&, const HitResult&) override {}
	void 处理拥有者造成任意伤害(Node&, Record&, const HitResult&) override {}
	void 处理拥有者造成有效命中(Node&, Record&, const HitResult&) override {}
	void 处理拥有者击杀(Node&, Record&, const HitResult&) override {}
	void 设置等级基础属性(std::span<const std::pair<Id, double>>, bool) override {}
	消耗支付结果 尝试支付主动技能消耗(double, double) override { return {}; }
	操作结果 设置装备资源(Id, const Res<物品定义>&) override { return {}; }
};

// A run without events.
class 安静进程 : public 事件进程 {
public:
	Id 获取当前编排阶段标识() const override { return {}; }
	Res<EncounterEventResource> 获取当前事件资源() const override { return nullptr; }
	bool 当前事件允许永久货币掉落() const override { return true; }
	bool 是否处于敌人已参战的事件() const override { return false; }
	Res<EventDifficultyProfileData> 获取当前难度事件配置() const override { return nullptr; }
	std::span<const Res<EventDifficultyProfileData>> 获取可用难度事件配置() const override { return {}; }
};

class 安静奇迹 : public 奇迹结算 {
public:
	double 修改暴击率加成(const Record&, Node&, double 加成) override { return 加成; }
	double 修改破甲率加成(const Record&, Node&, double 加成) override { return 加成; }
	double 修改造成伤害(const Record&, Node&, double 伤害) override { return 伤害; }
	double 修改承受伤害(Node&, double 伤害, const HitResult&) override { return 伤害; }
	void 通知攻击被招架(const Record&, Node&, const HitResult&) override {}
	void 通知攻击造成暴击(const Record&, Node&, const HitResult&) override {}
	bool 尝试拦截复活面板(Stats&) override { return false; }
	金币结算 结算金币收入(std::int64_t 数量, Id 来源) override { return {数量, 数量, 0, 来源}; }
	double 获取经济物掉落概率总加成() override { return 0; }
	void 通知经济物实际掉落() override {}
};

class 安静奇迹栏 : public 奇迹栏 {
public:
	void 设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>>) override {}
	std::span<const Res<MiracleItemResource>> 获取已装备奇迹物槽位() const override { return {}; }
	void 通知物品已丢弃(const 物品定义&) override {}
	std::optional<int> 获取物品动态售出价格(const 物品定义&, int) const override { return {}; }
	std::vector<奇迹参数变化> 获取奇迹物编排参数变化(const MiracleItemResource&) const override { return {}; }
	std::vector<std::string> 获取当前积累提示(const MiracleItemResource&) const override { return {}; }
	std::vector<奇迹现况> 获取现况(const MiracleItemResource&) const override { return {}; }
};

// A run whose enemies have joined the fight.
struct 交战进程 : Node, 安静进程 {
	bool 交战 = true;
	bool 是否处于敌人已参战的事件() const override { return 交战; }
};

// A catalogue in which an item's id is its title.
struct 试目录 : Node, 物品目录 {
	std::vector<Res<物品定义>> 物品;
	std::vector<Res<物品定义>> 获取全部物品() const override { return 物品; }
	Res<物品定义> 获取物品(Id 标识) const override {
		auto 找到 = std::ranges::find(物品, 标识, [](auto& 定义) { return Id(定义->title); });
		return 找到 == 物品.end() ? nullptr : *找到;
	}
	Id 获取物品标识(const 物品定义& 定义) const override { return Id(定义.title); }
	bool 是否未投放(Id) const override { return false; }
	bool 是拓展包物品(Id) const override { return false; }
	bool 拓展包物品是否已解锁(Id) const override { return false; }
	void 加入(const char* 名称) {
		auto 新的 = make_resource<ItemResource>();
		新的.edit().title = 名称;
		物品.push_back(新的);
	}
};

// Fills all normal places of the backpack.
inline void 装满(背包& 包) {
	for (int 格号 = 0; 格号 < 背包::普通格数; 格号++) 包.放入格子(格号, make_resource<HelmetResource>());
}
inline void 腾空(背包& 包) {
	for (int 格号 = 0; 格号 < 背包::总格数; 格号++) 包.放入格子(格号, {});
}

// --- Stand-ins for panels. They do nothing by themselves and are hidden at first, as real panels are.

struct 试弹窗 : Control {
	试弹窗() { set_visible(false); }
	void 关上() { set_visible(false); }
};

struct 试宝箱 : 试弹窗, 宝箱弹窗 {
	std::optional<宝箱模式> 模式; // how the last chest was opened
	Id 来源;
	void 打开(const 事件界面宿主::奖励列表&, 宝箱模式 新模式, const 宝箱结算上下文& 上下文) override {
		模式 = 新模式;
		来源 = 上下文.source;
	}
};

// Replaces the panel on which a skill is chosen. Records for which heroes it was opened.
struct 试升级界面 : 试弹窗, 升级弹窗 {
	std::string 经过;
	Vec2 偏移;

	void 设置升级请求角色(Node2D& 角色) override { 经过 += dynamic_cast<主角色&>(角色).获取存档角色标识().str(); }
	void 设置弹出位置偏移(Vec2 新的) override { 偏移 = 新的; }
	void 打开() override { 经过 += " "; }
	std::string 取经过() { return std::exchange(经过, {}); }
	// Acts as if the player had chosen a skill: the panel closes, unless another hero is waiting for his choice.
	void 选择() {
		升级选择已应用();
		if (!请求队列->尝试切换下一个升级请求()) 关上();
	}
};

// --- Stand-ins for the plug-ins of other companies' services. They record the calls and return what a test has set. To
// send a notice, the test emits its signal: 桥接.登录结果(200, "{}").

struct 试TapTap桥接 : Node, TapTap桥接 {
	std::vector<std::string> 经过;
	bool 可用 = true, 已初始化 = true, 已登录 = false, 接受 = true;
	std::string 档案 = R"({"open_id": "甲"})", 版本名称 = "1.0";
	int 版本代码 = 10, 请求序号 = 0; // `请求序号` numbers the latest request to the cloud

	std::vector<std::string> 取经过() { return std::exchange(经过, {}); }
	void 初始化(const std::string& 客户端ID, const std::string& 客户端令牌) override {
		经过.push_back("初始化 " + 客户端ID + " " + 客户端令牌);
	}
	bool 是否可用() const override { return 可用; }
	bool 是否已初始化() const override { return 已初始化; }
	bool 是否已登录() const override { return 已登录; }
	void 开始登录() override { 经过.push_back("登录"); }
	std::string 获取当前档案() const override { return 档案; }
	void 开始防沉迷快捷验证(const std::string& 用户标识) override { 经过.push_back("验证 " + 用户标识); }
	bool 提交游玩天数(const std::string& 排行榜ID, int 天数) override {
		经过.push_back("天数 " + 排行榜ID + " " + std::to_string(天数));
		return 接受;
	}
	bool 提交排行榜成绩(const std::string& 排行榜ID, std::int64_t 成绩) override {
		经过.push_back("成绩 " + 排行榜ID + " " + std::to_string(成绩));
		return 接受;
	}
	void 打开排行榜(const std::string& 排行榜ID, const std::string& 集合) override {
		经过.push_back("排行榜 " + 排行榜ID + " " + 集合);
	}
	int 获取版本代码() const override { return 版本代码; }
	std::string 获取版本名称() const override { return 版本名称; }
	bool 查询商店更新() override {
		经过.push_back("查询更新");
		return 接受;
	}
	bool 更新游戏() override {
		经过.push_back("更新");
		return 接受;
	}
	void 请求上传(int 序号, const std::string& 本地文件绝对路径, const std::string& 元数据JSON) override {
		请求序号 = 序号;
		经过.push_back("上传 " + 本地文件绝对路径 + " " + 元数据JSON);
	}
	void 请求下载(int 序号, Id 存档名称) override {
		请求序号 = 序号;
		经过.push_back("下载 " + 存档名称.str());
	}
};

struct 试友盟桥接 : Node, 友盟桥接 {
	std::vector<std::string> 经过;

	std::vector<std::string> 取经过() { return std::exchange(经过, {}); }
	void 预初始化(const std::string& 应用Key, const std::string& 渠道) override { 记("预初始化", 应用Key, 渠道); }
	void 正式初始化(const std::string& 应用Key, const std::string& 渠道) override { 记("正式初始化", 应用Key, 渠道); }
	void 上报事件(const std::string& 事件名, const Value::Dict& 参数) override { 记("事件", 事件名, write_json(参数)); }
	void 上报数值事件(const std::string& 事件名, const Value::Dict& 参数, std::int64_t 数值) override {
		记("数值", 事件名, write_json(参数) + " " + std::to_string(数值));
	}
	void 页面开始(const std::string& 页面名) override { 记("页面开始", 页面名); }
	void 页面结束(const std::string& 页面名) override { 记("页面结束", 页面名); }
	void 登记用户(const std::string& 用户标识) override { 记("用户", 用户标识); }
	void 设置用户属性(const std::string& 属性名, const std::string& 属性值) override { 记("属性", 属性名, 属性值); }
	std::string 设备标识() const override { return "设备"; }

private:
	void 记(std::string 什么, const std::string& 一, const std::string& 二 = {}) {
		经过.push_back(什么 + " " + 一 + (二.empty() ? "" : " " + 二));
	}
};

struct 试广告桥接 : Node, 广告桥接 {
	std::vector<std::string> 经过;
	bool 接受初始化 = true, 接受加载 = true, 接受播放 = true;

	std::vector<std::string> 取经过() { return std::exchange(经过, {}); }
	bool 初始化(const std::string& 应用ID, const std::string& 应用Key) override {
		经过.push_back("初始化 " + 应用ID + " " + 应用Key);
		return 接受初始化;
	}
	bool 加载激励视频(const std::string& 广告位ID) override {
		经过.push_back("加载 " + 广告位ID);
		return 接受加载;
	}
	bool 播放激励视频() override {
		经过.push_back("播放");
		return 接受播放;
	}
};
