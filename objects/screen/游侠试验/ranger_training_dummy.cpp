#include "objects/screen/游侠试验/ranger_training_dummy.h"
#include "code/战斗/stats.h"
#include "engine/system/text.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(RangerTrainingDummy)

void RangerTrainingDummy::ready() {
	战斗者::ready();
	属性节点->血量变化.connect(*this, &RangerTrainingDummy::显示损血);
	显示损血();
}

void RangerTrainingDummy::复位() { 属性节点->设置血量(属性节点->最大血量); }

void RangerTrainingDummy::设置控制状态来源(Id 来源标识, bool 是否启用) {
	战斗者::设置控制状态来源(来源标识, 是否启用);
	眩晕图标->set_visible(是否处于控制状态());
}

void RangerTrainingDummy::显示损血() {
	auto& 属性 = *属性节点;
	读数标签->set_text(formatted("%s\n损血 %.0f / %.0f", name().c_str(), 属性.最大血量 - 属性.血量, 属性.最大血量));
	图形节点->set_rotation(属性.是否存活() ? 0 : std::numbers::pi / 2); // lies on its side at 0 health
}
