#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "engine/physics/moving_body.h"
#include "engine/physics/ray.h"
#include "engine/tree/tree.h"
#include "tools/src/bench/bench.h"

// Measures fixed steps of a fight. The two sides have met: they stand in rows, press on, shoot over others' heads and
// are thrown back all the time. Eight times as many fighters may cost at most twelve times as much.
namespace {
constexpr int steps = Tree::most_fixed_steps; // in each frame; with so many, the frame's own cost hardly counts
constexpr double apart = 50, first = 150;

template <class T> T& add_collider(Node& parent, Id name, std::uint32_t layer, std::uint32_t mask, Outline outline) {
	auto& collider = parent.make_child<T>(name);
	collider.set_layer(layer);
	collider.set_mask(mask);
	collider.template make_child<Shape>("Shape").set_outline(std::move(outline));
	return collider;
}

class Fight {
public:
	explicit Fight(int fighters) {
		_field.set_visible(false); // so that drawing isn't measured
		add_collider<StaticBody>(_field, "floor", layers::World, 0, Outline::rectangle({1e5, 100}))
		    .set_position({0, 90});
		for (int i = 0; i < fighters; i++) add_fighter(i % 2, i / 2);
		for (int i = 0; i < 60; i++) frame();
	}
	// Everybody is hit once in two seconds.
	void frame() {
		constexpr std::size_t turns = 15;
		for (std::size_t i = _frame++ % turns; i < _all.size(); i += turns)
			_all[i]->施加定距击退(_all[i]->自动前进方向 == ForwardDirection::LEFT ? 1 : -1, 30);
		tree.frame(steps * Tree::fixed_step);
	}
	Tree tree;

private:
	void add_fighter(bool enemy, int place) {
		bool shoots = enemy && place % 4 == 3;
		auto own = enemy ? layers::EnemyBodies : layers::HeroBodies,
		     others = enemy ? layers::HeroBodies : layers::EnemyBodies,
		     aim = enemy ? layers::HeroHurtBoxes : layers::EnemyHurtBoxes;
		auto body = std::make_unique<MovingBody>();
		body->set_position({(first + place * apart) * (enemy ? 1 : -1), 0});
		body->set_layer(own);
		body->set_mask(layers::World | others | (shoots ? 0 : own));
		body->make_child<Shape>("Shape").set_size({48, 80});
		body->join_group(enemy ? Id("敌人") : Id("主角色"));
		body->make_child<Node2D>("graphics");
		body->make_child<Stats>("Stats");
		auto& ray = body->make_child<Ray>("敌人检测线");
		ray.target = {60, 0};
		ray.mask = aim;
		add_collider<Area>(*body, "远程攻击范围", 0, aim, Outline::circle(shoots ? 180 : 60));
		add_collider<HurtBox>(*body, "HurtBox", enemy ? layers::EnemyHurtBoxes : layers::HeroHurtBoxes, 0,
		                      Outline::rectangle({48, 80}))
		    .set_watches(false);
		auto& move = body->make_child<BasicMoveNode>("Basic_move_node");
		move.控制模式 = ControlMode::AUTO_ROLE;
		move.自动职业类型 = shoots ? AutoRole::ARCHER : AutoRole::WARRIOR;
		move.自动前进方向 = enemy ? ForwardDirection::LEFT : ForwardDirection::RIGHT;
		_all.push_back(&move);
		_field.add(std::move(body));
	}

	Node2D& _field = tree.root().make_child<Node2D>("field");
	std::vector<BasicMoveNode*> _all;
	std::size_t _frame = 0;
};

void fixed_steps(benchmark::State& state, int fighters) {
	Fight fight(fighters);
	for (auto _ : state) fight.frame();
}
}

BENCHMARK_CAPTURE(fixed_steps, , 25)->Name("eight steps of 25 fighters");
BENCHMARK_CAPTURE(fixed_steps, , 50)->Name("eight steps of 50 fighters");
BENCHMARK_CAPTURE(fixed_steps, , 100)->Name("eight steps of 100 fighters");
BENCHMARK_CAPTURE(fixed_steps, , 200)->Name("eight steps of 200 fighters");
const Comparison growth("eight steps of 200 fighters", "eight steps of 25 fighters", 1.5 * 200 / 25);
