#pragma once
#include "code/事件系统/当前事件.h"
#include "code/战斗/分组.h"
#include "code/站点/通用事件.h"
#include "engine/physics/area.h"
#include "engine/system/random.h"
#include "engine/time/task.h"

class GeneralEventData;
class 主角色;
class 通用事件宿主;

// A thing by the roadside with a choice to make. This base notices who comes, holds him, keeps the page, the selection
// and whether something is going on, and ends the event; each kind tells its options and what they do. A routine that
// plays one of them begins at the end of the frame, and the panel takes no presses until it is over:
//
//     Task<> 执行选项(Id 选项) override {
//         if (选项 == 离开) co_return co_await 结束();
//         if (!co_await 关闭界面()) co_return;      // the event was ended meanwhile
//         …
//         显示结果("…", 结束动作);                   // opens the panel again if it is closed
//     }
class GeneralEventController : public Area, public 通用事件 {
public:
	// Before it enters the world.
	void 配置通用事件(Res<GeneralEventData> 配置, const 事件运行上下文& 上下文);

	// --- For the panel
	通用事件界面状态 获取界面状态() const override;
	void 选择选项(Id 选项) override;
	void 确认当前选项() override;
	void 继续当前结果() override;
	void 结束站点() override;

	Id 主角色组名 = 分组::主角色;

	void ready() override;
	void exit() override;
	FIELDS(GeneralEventController, Area, 主角色组名)

protected:
	// --- What a kind is
	virtual void 已配置() {} // data, context and draws are there
	virtual std::vector<通用事件选项> 选项列表() const = 0;
	virtual std::string 资源提示() const; // by default that of the data
	virtual std::string 确认文本() const { return "确认选择"; }
	virtual Task<> 执行选项(Id 选项) = 0;
	virtual Task<> 继续动作(Id 动作) = 0; // of the result that was shown

	// --- What a kind does
	void 显示结果(std::string 文本, Id 动作, std::string 继续文本 = "继续");
	void 回到选择();       // with nothing selected
	void 刷新界面();       // something that the options tell has changed
	Task<bool> 关闭界面(); // and lets the hero go after a moment; false: the event is over by then
	Task<> 结束();         // the same, and then the event is over
	bool 已完成() const { return _已完成; }
	主角色* 获取事件角色() const; // who has come; another one in front once he has fallen
	通用事件宿主* 宿主() const;   // null where nobody runs the event
	template <class T> const T* 数据() const { return dynamic_cast<const T*>(_配置.get()); }
	const 事件运行上下文& 上下文() const { return _上下文; }
	Random& 随机数() { return _随机数; } // seeded by the event, for all that is drawn in it

private:
	Res<GeneralEventData> _配置;
	事件运行上下文 _上下文;
	Random _随机数;
	Ref<主角色> _事件角色;
	bool _已触发 = false, _已完成 = false, _界面已打开 = false;

	bool _有结果 = false, _忙碌 = false;
	Id _当前选项, _结果动作;
	std::string _结果文本, _继续文本;
};
