/*
 * Keys are masked before brackets are escaped, so escaping can't alter them first.
 */
#include "code/核心/玩家提醒.h"
#include "code/平台服务/平台凭据.h"
#include "engine/text/markup.h"
#include "engine/tree/tree.h"

void 提醒原文(const Node& 节点, const std::string& 文本) {
	提醒玩家(节点, as_markup(平台凭据::读取(节点.tree()->files()).遮去(文本)));
}
