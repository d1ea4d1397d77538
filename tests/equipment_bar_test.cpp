#include "code/物品/relic_floater.h"
#include "engine/draw/sprite.h"
#include "tests/kit.h"

// --- Relics that have acted

TEST(RelicFloater, shows_each_relic_that_acts_for_a_moment) {
	TestTree tree;
	auto& 浮标 = tree.add_scene<RelicFloater>("objects/特效/圣遗物浮标");
	auto 图 = [&](Id 名称) { return tree.resources().load<Picture>(Id("图片/物品/" + 名称.str())); };
	// Where the icons are that can be seen, beside the hero.
	auto 可见 = [&] {
		std::vector<double> 各处;
		for (Node* 子 : 浮标.children())
			if (auto& 图标 = static_cast<Sprite&>(*子); 图标.visible() && 图标.tint.a > 0)
				各处.push_back(图标.position().x - 浮标.前上方偏移.x);
		return 各处;
	};
	auto 图标数 = [&] { return int(浮标.children().size()) - 1; };
	using 各处 = std::vector<double>;

	浮标.设置触发位置({100, 0});
	浮标.接收圣遗物触发(图("狮家护章"), "受击");
	浮标.接收圣遗物触发(图("狮家护章"), "受击");
	浮标.接收圣遗物触发(图("狮家护章"), "击杀");
	EXPECT_EQ(图标数(), 2);
	浮标.设置触发位置({500, 0}); // he has gone on
	tree.step(0.15);
	EXPECT_EQ(可见(), 各处{100});
	tree.step(0.11);
	EXPECT_EQ(可见(), (各处{100, 100 - 浮标.并排左移距离}));
	浮标.接收圣遗物触发(图("狮家护章"), "受击");
	EXPECT_EQ(图标数(), 3) << "dropped repeats don't make it wait longer";
	tree.step(1.2);
	EXPECT_EQ(图标数(), 0);

	for (Id 触发 : {Id("一"), Id("二"), Id("三"), Id("四"), Id("五")}) 浮标.接收圣遗物触发(图("回声骨铃"), 触发);
	tree.step(0.02);
	EXPECT_EQ(图标数(), 4) << "the oldest makes room";
}
