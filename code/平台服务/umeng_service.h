#pragma once
#include "code/save_system/新局上报.h"
#include "code/平台服务/友盟桥接.h"
#include "code/平台服务/平台凭据.h"
#include "engine/tree/node.h"

// Reports to the analytics service what players do. Events from before the start of its plug-in are kept (at most 64)
// and sent afterwards in the same order. Without a plug-in, or without the game's key, nothing is ever sent.
class UmengService : public Node, public 新局上报, public 广告上报 {
public:
	static constexpr std::size_t 最大缓存事件数 = 64;
	static constexpr const char *事件_结局 = "game_end", *事件_关卡结算 = "level_result", *事件_技能选择 = "skill_pick",
	                            *事件_宝箱开启 = "chest_open", *事件_玩家升级 = "player_level_up",
	                            *事件_广告展示 = "ad_show", *事件_广告点击 = "ad_click", *事件_新局开始 = "run_start";

	// --- What happens in the game
	void 上报新局开始() override { 上报事件(事件_新局开始); }
	void 上报结局(bool 是否胜利) { 上报事件(事件_结局, {{"结果", 是否胜利 ? "胜利" : "死亡"}}); }
	void 上报关卡结算(const std::string& 关卡名, bool 是否胜利, int 用时秒 = 0) {
		上报数值事件(事件_关卡结算, {{"关卡", 关卡名}, {"结果", 是否胜利 ? "胜利" : "失败"}}, 用时秒);
	}
	void 上报技能选择(const std::string& 技能名) { 上报事件(事件_技能选择, {{"技能", 技能名}}); }
	void 上报宝箱开启(const std::string& 宝箱名) { 上报事件(事件_宝箱开启, {{"宝箱", 宝箱名}}); }
	void 上报玩家升级(int 等级) { 上报数值事件(事件_玩家升级, {}, 等级); }
	void 上报广告展示() override { 上报事件(事件_广告展示); }
	void 上报广告点击() override { 上报事件(事件_广告点击); }

	// --- Other reports, and the start of the plug-in
	void 上报事件(std::string 事件名, Value::Dict 参数 = {});
	void 上报数值事件(std::string 事件名, Value::Dict 参数, std::int64_t 数值);
	void 设置用户标识(std::string_view 用户标识);
	// These three do nothing until the plug-in has started.
	void 页面开始(const std::string& 页面名);
	void 页面结束(const std::string& 页面名);
	void 设置用户属性(const std::string& 属性名, const std::string& 属性值);

	std::string 设备标识() const; // the id that the plug-in reports; empty without a plug-in
	bool 是否已就绪() const { return _已就绪; }
	// Call this when the player has agreed to the privacy policy. It is only needed if the settings in Game keep the
	// plug-in from starting by itself. False: there is no plug-in.
	bool 同意隐私协议后初始化();

	void enter() override;
	FIELDS(UmengService, Node)

private:
	using 一项 = std::function<void(友盟桥接&)>;

	void 初始化友盟();
	友盟桥接* 桥接() const; // also null without the game's key
	void 正式初始化(友盟桥接& 插件);
	void on启动结果(bool 成功, const std::string& 原因);
	void on登录验证完成(bool 成功, Id 原因);
	void 上报(一项 新的);

	平台凭据 _凭据;
	bool _已就绪 = false;
	std::vector<一项> _待上报;
};
