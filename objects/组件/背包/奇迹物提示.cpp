#include "objects/组件/背包/奇迹物提示.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/奇迹系统/奇迹栏.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "objects/组件/背包/奇迹物格子.h"
#include "objects/组件/通用/提示窗.h"

DEFINE_FIELDS(奇迹物提示, field_range("提示最大屏幕宽度比例", 0.25, 1), field_range("长按触点上方避让高度", 0, 160),
              field_range("提示内边距", 1, 32), field_range("提示字体大小", 6, 48))

void 奇迹物提示::ready() {
	if (auto 奇迹 = singleton<奇迹栏>(*this)) 奇迹->说明变化.connect(*this, &奇迹物提示::刷新奇迹提示);
}

void 奇迹物提示::显示奇迹提示(奇迹物格子& 格子) {
	if (!启用自定义提示) return;
	if (!_窗)
		_窗 = add(std::make_unique<提示窗>(Id("奇迹物提示"), 提示窗::样式{提示最大屏幕宽度比例, 提示内边距,
		                                                                  提示字体大小, 提示背景颜色, 提示描边颜色}));
	_格子 = 格子;
	_触点 = 格子.触点().y;
	刷新奇迹提示();
}

void 奇迹物提示::隐藏奇迹提示() {
	_格子 = nullptr;
	if (_窗) _窗->收起();
}

void 奇迹物提示::刷新奇迹提示() {
	if (!_格子) return;
	if (!_格子->visible_in_tree()) return 隐藏奇迹提示();
	_窗->写上(富文本(), 提示文字颜色, true);
	_窗->避开触点(_格子->screen_rect().center().x, _触点, 长按触点上方避让高度);
}

std::string 奇迹物提示::富文本() const {
	auto 物品 = _格子->获取内容().物品.as<MiracleItemResource>();
	auto 奇迹 = singleton<奇迹栏>(*this);
	std::string 全部 = 提示窗::着色(物品->title, 提示文字颜色);
	auto 加行 = [&](std::string_view 文本, Color 颜色) {
		if (!文本.empty()) 全部 += "\n" + 提示窗::着色(文本, 颜色);
	};
	加行(first_text({物品->详细属性文本, 物品->text}), 提示基础描述颜色);
	for (bool 首项 = true; auto& 参数 : 奇迹->获取奇迹物编排参数变化(*物品)) {
		全部 += std::exchange(首项, false) ? "\n" + 提示窗::着色("当前生效：", 提示基础描述颜色) : "；";
		全部 += 提示窗::着色(参数.参数标识.str() + "：" + 参数.基础显示 + " → ", 提示文字颜色);
		全部 += 提示窗::着色(参数.有效显示, 提示编排数值颜色);
	}
	for (auto& 现况 : 奇迹->获取现况(*物品)) 加行(现况.文本, 现况.醒目 ? 提示编排数值颜色 : 提示基础描述颜色);
	for (auto& 提示 : 奇迹->获取当前积累提示(*物品)) 加行(提示, 提示编排数值颜色);
	return 全部;
}
