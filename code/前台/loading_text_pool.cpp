/*
 * Draws a loading line at random by weight, leaving out the previous line while there is another.
 */
#include "code/前台/loading_text_pool.h"
#include "engine/system/random.h"
#include "engine/system/text.h"

DEFINE_FIELDS(LoadingTextEntry, field_range("weight", 0, 100))
DEFINE_FIELDS(LoadingTextPool)

const LoadingTextEntry* LoadingTextPool::pick_random_excluding(Id previous_id, Random& random) const {
	std::vector<const LoadingTextEntry*> all, others;
	for (auto& entry : entries) {
		if (trimmed(entry.text).empty()) continue;
		all.push_back(&entry);
		if (entry.获取有效id() != previous_id) others.push_back(&entry);
	}
	auto& candidates = others.empty() ? all : others;
	if (candidates.empty()) return nullptr;
	std::vector<double> weights;
	for (auto entry : candidates) weights.push_back(entry->weight);
	auto picked = random.pick(weights);
	// The index fits because weights were pushed in candidate order. If the weighted pick yields
	// nothing, any candidate is taken regardless of weight.
	return picked ? candidates[*picked] : random.one_of(candidates);
}
