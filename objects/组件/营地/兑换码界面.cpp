#include "objects/组件/营地/兑换码界面.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/redeem_code_system.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/text_field.h"

DEFINE_FIELDS(兑换码界面)

void 兑换码界面::ready() {
	兑换按钮->pressed.connect(*this, &兑换码界面::兑换);
	输入框->submitted.connect(*this, [this](const std::string&) {
		兑换();
		输入下一个();
	});
	开合面板::ready();
}

// When the panel opens, the last input is selected, so that the next code replaces it. When the panel closes, the input
// box gives up the focus, which closes the phone's keyboard.
void 兑换码界面::应用打开状态(bool 打开, bool 立即完成) {
	开合面板::应用打开状态(打开, 立即完成);
	if (!打开) return 输入框->give_up_focus();
	结果提示->set_text({});
	输入下一个();
}

void 兑换码界面::输入下一个() {
	输入框->take_focus();
	输入框->select_all();
}

void 兑换码界面::兑换() {
	auto 兑换处 = singleton<RedeemCodeSystem>(*this);
	auto 结果 = 兑换处 ? 兑换处->兑换(输入框->text()) : 失败({}, "玩家数据不可用");
	if (结果) 输入框->set_text({});
	结果提示->set_text(结果.message);
	结果提示->set_color(结果 ? 成功提示颜色 : 失败提示颜色);
	提醒玩家(*this, 结果.message);
}
