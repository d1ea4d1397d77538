#pragma once
#include "engine/core/id.h"

// The result of an operation that can fail. Operations that return more derive their own result from it.
//
//     操作结果 购买(…) {
//         if (数量 <= 0) return 失败("invalid_amount");
//         …
//         return {};
//     }
struct 操作结果 {
	bool success = true;
	Id reason;
	std::string message; // shown to the player; many operations leave it empty

	explicit operator bool() const { return success; }
};

template <class 结果 = 操作结果> 结果 失败(Id reason, std::string message = {}) {
	结果 答;
	答.success = false;
	答.reason = reason;
	答.message = std::move(message);
	return 答;
}

// Passes a failure on: converts it to the result type of another operation.
template <class 结果> 结果 失败(const 操作结果& 原因) { return 失败<结果>(原因.reason, 原因.message); }
