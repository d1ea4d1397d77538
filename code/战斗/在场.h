#pragma once
#include "code/战斗/hit_result.h"
#include "code/战斗/分组.h"
#include "engine/tree/canvas_node.h"
#include "engine/tree/tree.h"

class Stats;
class 主角色;
class 战斗者;

// False for null, for a node about to be freed, and for a fighter who is dead or down. A node without Stats counts as
// alive. Hurt boxes and other parts of a fighter can be passed as well.
bool 仍存活(Node* 对象);

// True if both fight for the player or both against him.
bool 是否同一方(const Node& 一个, const Node& 另一个);

// Hits `对象` if it is alive. The attack data are copied, since hooks change them. Empty if nobody could be hit.
std::optional<HitResult> 击中(Node& 对象, Record 攻击数据);

// The filters of a loop over 在场者.
struct 在场条件 {
	void 矩形内(Rect 矩形);
	void 圆内(Vec2 中心, double 最远);
	void 前方(Vec2 起点, double 朝向);
	bool 符合(const Node2D& 谁, const Stats* 属性) const;
	static const Stats* 属性(Node2D& 谁); // null if he has none

	static constexpr double 无穷 = std::numeric_limits<double>::infinity();
	bool 仅存活 = true, 有范围 = false;
	const Node* 除外 = nullptr;
	Vec2 低{-无穷, -无穷}, 高{无穷, 无穷}, 圆心;
	double 半径 = 无穷;
};

// Loops and searches over the heroes and enemies of a battle:
//
//     for (战斗者& 敌人 : 在场敌人(*tree()).圆内(位置, 110)) …
//     auto 目标 = 在场敌人(*tree()).前方(位置, 朝向).最近(位置);
//     auto 队友 = 在场英雄(*tree()).除了(this).第一个();
//     在场敌人(*tree()).圆内(位置, 72).全部受击(攻击数据);
//
// The filters are checked for each fighter when the loop reaches him. So a loop may hurt, kill and free anybody: it
// skips the dead, and doesn't visit fighters who join the battle meanwhile. Nothing is allocated. Fighters come in the
// order of drawing, not by their position. Only the point where a fighter stands is compared with a shape; points on
// its edge are inside.
template <class T> class 在场者 {
public:
	在场者(const Tree& 树, Id 组, bool 仅存活 = true) : _成员(树.members(组)), _条件{.仅存活 = 仅存活} {}

	// --- Filters
	在场者 除了(const Node* 谁) && { return _条件.除外 = 谁, std::move(*this); }
	在场者 圆内(Vec2 中心, double 半径) && { return _条件.圆内(中心, 半径), std::move(*this); }
	在场者 矩形内(Rect 矩形) && { return _条件.矩形内(矩形), std::move(*this); }
	// A direction of 0 or more means to the right. Somebody exactly at `起点` isn't in front of it.
	在场者 前方(Vec2 起点, double 朝向) && { return _条件.前方(起点, 朝向), std::move(*this); }

	// --- Searching for one fighter; null if there is none
	T* 第一个() const {
		for (T& 谁 : *this) return &谁;
		return nullptr;
	}
	T* 最近(Vec2 位置) const {
		return 最近([=](const T& 谁) { return (谁.world_position() - 位置).length_squared(); });
	}
	// The one for whom `距离` returns the smallest number; the first one if several are equal.
	template <class 度量> T* 最近(度量 距离) const {
		T* 最近的 = nullptr;
		double 最小 = 在场条件::无穷;
		for (T& 谁 : *this)
			if (double 这个 = 距离(谁); 这个 < 最小) 最小 = 这个, 最近的 = &谁;
		return 最近的;
	}

	// --- For all fighters
	// Calls `命中后` with each fighter who was hit and the result, unless the hit has freed him.
	template <class 调用> void 全部受击(const Record& 攻击数据, 调用 命中后) const {
		for (T& 谁 : *this) {
			Ref<T> 仍在 = 谁;
			if (auto 结果 = 击中(谁, 攻击数据); 结果 && 仍在) 命中后(*仍在, *结果);
		}
	}
	void 全部受击(const Record& 攻击数据) const {
		全部受击(攻击数据, [](T&, const HitResult&) {});
	}
	// Returns all these fighters as a list, for example to sort them.
	std::vector<T*> 列表() const {
		std::vector<T*> 全部;
		for (T& 谁 : *this) 全部.push_back(&谁);
		return 全部;
	}

	class 迭代器 {
	public:
		explicit 迭代器(const 在场者& 名单)
		    : _条件(名单._条件), _成员(名单._成员->data()), _末尾(_成员 + 名单._成员->size()) {
			寻找();
		}
		T& operator*() const { return *_谁; }
		void operator++() { _成员++, 寻找(); }
		bool operator==(std::default_sentinel_t) const { return !_谁; }

	private:
		void 寻找() {
			for (; _成员 != _末尾; _成员++) {
				_谁 = object_cast<T>(_成员->node.alive());
				if (_谁 && _条件.符合(*_谁, 属性(*_谁))) return;
			}
			_谁 = nullptr;
		}
		static const Stats* 属性(T& 谁) {
			if constexpr (requires { 谁.属性节点; })
				return 谁.属性节点.get(); // avoids the search below, since arrows call this very often
			else
				return 在场条件::属性(谁);
		}
		const 在场条件& _条件;
		const OrderedNodes::Entry *_成员, *_末尾;
		T* _谁 = nullptr;
	};
	迭代器 begin() const { return 迭代器(*this); }
	std::default_sentinel_t end() const { return {}; }

private:
	std::shared_ptr<const OrderedNodes::List> _成员;
	在场条件 _条件;
};

// Living heroes and enemies. Pass `组` only if the name of the group is one of the caller's settings.
template <class T = 主角色> 在场者<T> 在场英雄(const Tree& 树, Id 组 = 分组::主角色) { return {树, 组}; }
template <class T = 战斗者> 在场者<T> 在场敌人(const Tree& 树, Id 组 = 分组::敌人) { return {树, 组}; }
// The whole party, including heroes who are down or dying.
template <class T = 主角色> 在场者<T> 全队(const Tree& 树, Id 组 = 分组::主角色) { return {树, 组, false}; }
// True if an enemy stands between `自己` and `对方`, and so blocks a dash. Ignores enemies more than `同排高度` px
// higher or lower than `自己`. Also ignores enemies within `两端余量` px of `自己` or `对方`.
bool 隔着敌人(const Node2D& 自己, const Node2D& 对方, double 同排高度 = 48, double 两端余量 = 2, Id 组 = 分组::敌人);
// The leader of the party: the warrior if he stands, otherwise the other hero. Null if nobody stands.
Node2D* 领队(const Tree& 树, Id 组 = 分组::主角色);
