#pragma once
#include "engine/tree/node.h"

class ConsumableResource;
class CoreData;
class EquipNode;
class EquipmentResource;
class SkillCaster;
class SkillData;
class Tree;
class 主角色;
class 事件选项;
class 物品定义;
struct SkillOfferData;

// What a player wants where there is something to choose. The nodes that press the buttons for him ask here and take
// the thing that is worth most, or the first of several equal ones. Add it below the tree's root.
class Taste : public Node {
public:
	virtual double worth(const SkillOfferData& offer, const SkillCaster& hero) const = 0;
	// What a skill that the hero already has is worth. If there is no place for a new skill, the new one replaces the
	// skill that is worth least.
	virtual double worth(const SkillData& owned, const SkillCaster& hero) const = 0;
	virtual double worth(const CoreData& core) const = 0;
	// What the item is worth to the hero who wears it, or in the miracle bar. Always above 0.
	virtual double worth(const 物品定义& item) const = 0;
	virtual double find(const 物品定义& item) const = 0;          // what it is worth when he may take one of several
	virtual double buy(const 物品定义& item) const = 0;           // 0: he doesn't buy it
	virtual bool browses(int price, std::int64_t gold) const = 0; // whether he pays this price to see other goods
	// The worn piece with the highest result is forged first. `sand` is the price of the piece's next improvement.
	virtual double forge(const EquipmentResource& worn, int sand) const = 0;
	virtual 事件选项& choose(const std::vector<事件选项*>& able) const = 0;
	// Whether he casts now. Energy only comes back at the next rest.
	virtual bool casts(const 主角色& hero) const = 0;
	// Whether he drinks this potion now.
	virtual bool drinks(const ConsumableResource& potion, const 主角色& hero) const = 0;
	// Whether he refreshes the offers of a new level. Only called while refreshing is free.
	virtual bool refreshes(const SkillOfferData& best, const SkillCaster& hero) const = 0;
	// Whether he plans ahead. In the camp he then saves his money for the second hero while the next difficulty needs
	// her. At a forge he melts things that nobody wears into sand.
	virtual bool plans_ahead() const = 0;

	// --- Answers that are the same for all players
	// The slot in which this piece would be better than what the hero wears there; empty: none.
	Id slot_for(const EquipNode& equipment, const EquipmentResource& piece) const;
	// The place of the miracle bar where the item would be better than what lies there; −1: none.
	int miracle_place_for(const 物品定义& item) const;
	double gain(const 物品定义& item) const; // what the party would gain, compared with what it has now
	static bool faces_boss(const Tree& tree);

protected:
	double worth_of(const 物品定义* item) const { return item ? worth(*item) : 0; }
};

// Takes the first card and the rarest thing, buys no potion and drinks none, and leaves choice events to chance.
class FreshTaste : public Taste {
public:
	double worth(const SkillOfferData&, const SkillCaster&) const override { return 0; }
	double worth(const SkillData& owned, const SkillCaster& hero) const override;
	double worth(const CoreData&) const override { return 0; }
	double worth(const 物品定义& item) const override;
	double find(const 物品定义& item) const override { return worth(item); }
	double buy(const 物品定义& item) const override { return gain(item) > 0 ? worth(item) : 0; }
	事件选项& choose(const std::vector<事件选项*>& able) const override;
	bool browses(int, std::int64_t) const override { return false; }
	bool casts(const 主角色&) const override { return true; }
	double forge(const EquipmentResource& worn, int sand) const override; // forges the plainest piece first
	bool drinks(const ConsumableResource&, const 主角色&) const override { return false; }
	bool refreshes(const SkillOfferData&, const SkillCaster&) const override { return false; }
	bool plans_ahead() const override { return false; }
	FIELDS(FreshTaste, Taste)
};

// Has a core in mind and learns skills that charge it, prefers the next level of a known skill to a new one, values an
// item by what the party gains from it, and drinks in time. Worth is in points: one point is 1 % more damage that the
// party deals or survives.
class ExperiencedTaste : public Taste {
public:
	struct Build {
		Id core, branch; // the branch may be empty
	};
	// The cores to choose. A hero without a core in this list gets the one that his first skills charge best.
	std::vector<Build> builds;

	double worth(const SkillOfferData& offer, const SkillCaster& hero) const override;
	double worth(const SkillData& owned, const SkillCaster& hero) const override;
	double worth(const CoreData& core) const override;
	double worth(const 物品定义& item) const override;
	double find(const 物品定义& item) const override { return gain(item) + worth(item) / 100; }
	double buy(const 物品定义& item) const override;
	bool browses(int price, std::int64_t gold) const override;
	double forge(const EquipmentResource& worn, int sand) const override;
	事件选项& choose(const std::vector<事件选项*>& able) const override;
	bool casts(const 主角色& hero) const override;
	bool drinks(const ConsumableResource& potion, const 主角色& hero) const override;
	bool refreshes(const SkillOfferData& best, const SkillCaster& hero) const override;
	bool plans_ahead() const override { return true; }

	void frame(double delta) override;
	FIELDS(ExperiencedTaste, Taste)

private:
	const Build* build_for(const 主角色& hero) const;
	Id core_in_mind(const 主角色& hero) const; // empty: none yet
	double rate(const 事件选项& option) const;
	int potions() const;
};
