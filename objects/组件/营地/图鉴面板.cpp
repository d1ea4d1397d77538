#include "objects/组件/营地/图鉴面板.h"
#include "engine/tree/tree.h"
#include "objects/组件/营地/图鉴列表.h"
#include "objects/组件/营地/图鉴进度.h"

DEFINE_FIELDS(图鉴格子)
DEFINE_FIELDS(图鉴面板)

void 图鉴面板::ready() {
	for (auto& 格子 : 分类格子)
		格子->pressed.connect(*this,
		                      [this, 格子 = 格子.get()] { 列表->打开(格子->分类, 格子->列表标题, 格子->列表说明); });
	if (auto 图鉴 = singleton<CodexSystem>(*this)) 图鉴->图鉴条目发现.connect(*this, &图鉴面板::刷新);
	刷新();
}

void 图鉴面板::刷新() {
	auto 图鉴 = singleton<CodexSystem>(*this);
	if (!图鉴) return;
	for (auto& 格子 : 分类格子) 格子->进度->显示(图鉴->获取分类发现计数(格子->分类));
	列表->刷新();
}
