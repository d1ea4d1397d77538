/*
 * Ties the demo's actors together by signals. A hit brings up a number, a fallen slime leaves
 * coins and heals the hero, and a coin that has come to rest flies to the counter. ready makes the
 * connections and starts the endless routine that sends slimes; the buttons of the list send them
 * through the same 派出. What appears in the world is made by 放置, while flying coins go into 飞行层.
 */
#include "objects/screen/展示/展示.h"
#include "engine/system/random.h"
#include "engine/time/routines.h"
#include "engine/time/tween.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/screen/展示/展示史莱姆.h"
#include "objects/screen/展示/展示英雄.h"
#include "objects/screen/展示/展示金币.h"

DEFINE_FIELDS(展示)

static constexpr double 出现距离 = 290, 飘字高度 = 14, 飘字间隔 = 20, 飞行时间 = 0.35;
static constexpr int 旋风斩冷却 = 3, 击倒回复 = 4;

void 展示::ready() {
	英雄->受伤.connect(*this, &展示::显示伤害);
	// He is healed in full at once, because 受击 ignores anyone without life.
	英雄->倒下.connect(*this, [this] { 治疗英雄(英雄->最大生命); });
	旋风斩->pressed.connect(*this, [this] { start(使出旋风斩()); });
	倍速->toggled.connect(*this, [this](bool 快) { tree()->set_speed(快 ? 2 : 1); });
	暂停->toggled.connect(*this, [this](bool 停) { tree()->set_paused(停); });
	// The button's name is passed to 派出 and becomes part of a scene path, so it must match a
	// slime's scene.
	for (Node* 按钮 : 名单->children())
		if (auto 这个 = dynamic_cast<Button*>(按钮)) 这个->pressed.connect(*this, &展示::派出, 这个->name());
	start(陆续派出());
}

void 展示::exit() {
	// Speed and pause belong to the tree and would otherwise stay in force after this scene has
	// gone.
	tree()->set_speed(1);
	tree()->set_paused(false);
}

template <class T> T& 展示::放置(std::string_view 场景, Vec2 位置) {
	auto 新的 = make_scene<T>(*tree(), Id("试验/展示/" + std::string(场景)));
	// Set before the node is added, because 展示角色::ready takes its ground height from the position.
	新的->set_position(位置);
	return add(std::move(新的));
}

Task<> 展示::陆续派出() {
	while (true) {
		// The limit holds for this routine alone; a slime chosen from the list comes even when it
		// is reached.
		if (tree()->group_size("史莱姆") < 最多史莱姆) 派出(tree()->random().chance(0.3) ? Id("迷你") : Id("普通"));
		if (!co_await wait_seconds(出现间隔)) co_return;
	}
}

void 展示::派出(Id 名字) {
	auto& 史莱姆 = 放置<展示史莱姆>("史莱姆/" + 名字.str(), 英雄->position() + Vec2{出现距离, 0});
	// Set after the slime is added. Its first hop waits at least 0.1 s, so the target is there in
	// time.
	史莱姆.目标 = 英雄;
	史莱姆.受伤.connect(*this, &展示::显示伤害);
	史莱姆.倒下.connect(*this, &展示::史莱姆倒下);
}

Task<> 展示::使出旋风斩() {
	英雄->旋风斩();
	// Disabled until the count 3, 2, 1 is over, so that a second press can't start another count.
	旋风斩->set_disabled(true);
	for (int 秒 = 旋风斩冷却; 秒 > 0; 秒--) {
		旋风斩->set_text("旋风斩 " + std::to_string(秒));
		if (!co_await wait_seconds(1)) co_return;
	}
	旋风斩->set_text("旋风斩");
	旋风斩->set_disabled(false);
}

// --- What a hit shows

void 展示::飘字(std::string_view 样式, const std::string& 文字, Vec2 位置) {
	// Several at one time stand above each other.
	Vec2 错开{0, -飘字间隔 * (_飘字数++ % 3)};
	// The offsets run 0, −20, −40 and then 0 again.
	放置<Node2D>("飘字/" + std::string(样式), 位置 + 错开).first<Label>()->set_text(文字);
}

void 展示::显示伤害(展示角色& 谁, 一击 这击) {
	Vec2 头顶 = 谁.position() + Vec2{tree()->random().real(-12, 12), -谁.高度 - 飘字高度};
	// The hero gets a number but no 命中 scene.
	if (&谁 == 英雄.get()) return 飘字("受伤", std::to_string(这击.伤害), 头顶);
	飘字(这击.暴击 ? "暴击" : "伤害", (这击.暴击 ? "暴击 " : "") + std::to_string(这击.伤害), 头顶);
	放置<Node2D>("命中", 谁.position() - Vec2{0, 谁.高度 / 2});
}

void 展示::治疗英雄(int 生命) {
	英雄->改变生命(生命);
	飘字("治疗", "+" + std::to_string(生命), 英雄->position() - Vec2{0, 英雄->高度 + 飘字高度});
}

// --- Coins

void 展示::史莱姆倒下(展示角色& 谁) {
	// The cast holds because 派出 connects this method to slimes only.
	auto& 史莱姆 = static_cast<展示史莱姆&>(谁);
	auto& 随机 = tree()->random();
	Vec2 身体 = 史莱姆.position() - Vec2{0, 史莱姆.高度 / 3};
	放置<Node2D>("碎裂", 身体);
	for (int i = 0; i < 史莱姆.金币数; i++) {
		auto& 金币 = 放置<展示金币>("金币", 身体);
		金币.velocity = {随机.real(-70, 70), 随机.real(-240, -140)};
		金币.停下.connect(*this, &展示::收起金币);
	}
	治疗英雄(击倒回复);
}

void 展示::收起金币(展示金币& 金币) {
	auto 图标 = make_scene<Node2D>(*tree(), "试验/展示/飞币");
	// The coin leaves the world's coordinates for those of the screen, which 飞行层 has to share.
	图标->set_position(金币.to_screen({}));
	// The coin is still inside its own fixed when it emits 停下, so it must not be freed at once.
	金币.free_later();
	Ref<Node2D> 飞币 = 飞行层->add(std::move(图标));
	tween(*飞币)
	    .to("position", 金币图->to_screen(金币图->size() / 2), 飞行时间)
	    .ease(Ease::QuadIn)
	    .then()
	    .call([this, 飞币] {
		    飞币->free_later();
		    // Counted on arrival, so the total lags behind the coin by the time of its flight.
		    金币数->set_text(std::to_string(++_金币));
		    tween(*金币图).to("scale", Vec2{1, 1}, 0.2).from(Vec2{1.3, 1.3}).ease(Ease::BackOut);
	    });
}
