#pragma once
#include "code/事件系统/当前事件.h"
#include "code/站点/general_event_data.h"
#include "code/站点/停留站点.h"
#include "code/站点/通用事件.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/time/task.h"

class 通用事件宿主;

// Base of events at the roadside that offer a choice. It keeps the page, the selected option, and whether an option is
// being played. A subclass lists the options and plays each one as a single routine:
//
//     Task<bool> 执行选项(Id 选项) override {
//         if (选项 == 离开) co_return false;
//         co_await 显示结果("附近有埋伏！", "迎战");        // until the player goes on
//         co_await 关闭界面();
//         放行();
//         if (!co_await 宿主()->执行通用事件伏击(…)) co_return false;
//         co_await 显示结果("埋伏者已经被击败。");          // opens the panel again
//         co_return false;                                  // true: the player may choose once more
//     }
//
// Such a file needs these headers besides this one: engine/time/routines.h for its routines, code/站点/通用事件宿主.h
// for 宿主(), and code/事件系统/encounter_spawn_entry.h for the enemies of an ambush.
//
// The panel ignores presses while a routine is busy. When the event is ended from outside, the routine is destroyed at
// the point where it waits.
class GeneralEventController : public 停留站点, public 通用事件 {
public:
	// Call before the event enters the world.
	void 配置通用事件(Res<GeneralEventData> 配置, const 事件运行上下文& 上下文);

	// --- For the panel
	通用事件界面状态 获取界面状态() const override;
	void 选择选项(Id 选项) override;
	void 确认当前选项() override;
	void 继续当前结果() override;
	void 结束站点() override;

	FIELDS(GeneralEventController, 停留站点)

protected:
	// --- For derived classes to define
	virtual void 已配置() {} // called when 配置(), 上下文() and 随机数() are ready
	virtual std::vector<通用事件选项> 选项列表() const = 0;
	virtual std::string 资源提示() const { return _配置->资源提示; }
	virtual std::string 确认文本() const { return "确认选择"; }
	virtual Task<bool> 执行选项(Id 选项) = 0;

	// --- For derived classes to use
	Task<> 显示结果(std::string 文本, std::string 继续文本 = "继续");
	Task<> 关闭界面();         // call before a fight or a chest
	std::int64_t 金币() const; // the gold that the party has
	bool 尝试支付(int 费用);
	通用事件宿主* 宿主() const; // null if the event was started without an event driver

	const Res<GeneralEventData>& 配置() const { return _配置; }
	// Returns the event's data. T is the class of data that the derived class needs. If the data are of another class,
	// a T with default values is returned.
	template <class T> Res<T> 配置为() const {
		if (auto 数据 = _配置.as<T>()) return 数据;
		log_warning("[GeneralEvent] %s 不是 %s，使用默认数值。", _配置->path().c_str(), T::static_class().name.c_str());
		return make_resource<T>();
	}
	const 事件运行上下文& 上下文() const { return _上下文; }
	// Use this generator for all random draws of the event: its seed follows from that of the event.
	Random& 随机数() { return _随机数; }

private:
	void 角色已停留(主角色& 角色) override;
	主角色* 事件角色(); // null when no hero is alive
	bool 可选(Id 选项) const;
	void 显示页面();
	void 刷新界面();
	Task<> 播放选项(Id 选项);

	Res<GeneralEventData> _配置;
	事件运行上下文 _上下文;
	Random _随机数;
	Ref<主角色> _事件角色;

	struct 结果页 {
		std::string 文本, 继续文本;
	};
	std::optional<结果页> _结果; // empty: the options are shown
	Id _当前选项;
	bool _忙碌 = false, _界面已打开 = false;
	Routine _选项;
	Signal<> _已继续;
};
