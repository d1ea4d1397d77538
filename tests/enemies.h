#pragma once
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"
#include "tests/fighters.h"

// Fights between the game's real kinds of enemies and a hero who doesn't hit back. Any warning in the log is a
// failure.
class 种类场 : public 战场 {
protected:
	~种类场() override {
		for (auto& line : _log.lines()) EXPECT_EQ(line.level, LogLevel::Info) << line.text;
	}

	template <class T = 敌人>
	T& 放上种类(Id 种类, double x, const std::function<void(std::type_identity_t<T>&)>& 设置 = {}) {
		auto 新的 = tree.resources().load<PackedScene>(Id("objects/character/" + 种类.str()))->make<T>();
		新的->set_position({x, -0.05});
		新的->set_scale({3, 3});
		if (设置) 设置(*新的);
		return tree.root().add(std::move(新的));
	}
	// Adds a hero who neither fights nor moves. The time of each hit that he takes is added to `命中时间`.
	主角色& 放上靶子(double x, Id 标识 = "warrior_1") {
		auto& 英雄 = 放上英雄(标识, x);
		武器(英雄).拒绝 = true;
		英雄.移动节点->移动速度 = 0;
		英雄.属性节点->最大血量 = 英雄.属性节点->血量 = 10000;
		英雄.属性节点->闪避值 = 0;
		英雄.受到命中.connect(英雄, [this](const Record&) { 命中时间.push_back(现在()); });
		return 英雄;
	}
	// Kills the hero for good. Normally a hero keeps his last health point, so that he can be revived.
	static void 打死(主角色& 英雄) {
		英雄.属性节点->设置致死保留(false);
		打(英雄, 1e9);
	}
	double 现在() { return double(tree.fixed_number()) * Tree::fixed_step; }
	// Steps until the condition holds. Returns the seconds that have passed, or 1000 if they were more than `最长`.
	double 直到(const std::function<bool()>& 条件, double 最长 = 30) {
		double 开始 = 现在();
		while (!条件())
			if (tree.step(Tree::fixed_step); 现在() - 开始 > 最长) return 1000;
		return 现在() - 开始;
	}
	void 晕眩(战斗者& 谁, double 时间) {
		谁.属性节点->添加状态(tree.resources().load<StatusData>("objects/状态/晕眩"), 时间);
	}

	std::vector<double> 命中时间;

private:
	LogCapture _log;
};
