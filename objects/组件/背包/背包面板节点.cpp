#include "objects/组件/背包/背包面板节点.h"

DEFINE_FIELDS(背包面板节点)

背包面板节点* 背包面板节点::查找(const Tree&) { return nullptr; }
void 背包面板节点::更新物品详情面板(const Res<Resource>&, Control*) {}
void 背包面板节点::显示外部物品详情(const Res<Resource>&, Control*, bool, bool) {}
void 背包面板节点::关闭物品详情面板() {}
void 背包面板节点::关闭指定来源物品详情(const Control&) {}
bool 背包面板节点::是当前物品详情来源(const Control&) const { return false; }
std::string 背包面板节点::获取物品详细属性文本(const Res<Resource>&) const { return {}; }
void 背包面板节点::请求切换背包() {}
void 背包面板节点::请求打开背包() {}
Control* 背包面板节点::获取场景物品飞行目标(Control* 格子) { return 格子; }
