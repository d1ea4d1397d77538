/*
 * Looks up the platform's plug-in node, reading the credentials only once one exists.
 */
#include "code/平台服务/TapTap桥接.h"
#include "code/平台服务/平台凭据.h"
#include "engine/tree/tree.h"

TapTap桥接* TapTap桥接::查找(const Node& 节点) {
	auto 桥接 = singleton<TapTap桥接>(节点);
	return 桥接 && 平台凭据::读取(节点.tree()->files()).有TapTap() ? 桥接 : nullptr;
}
