/*
 * Lends coins out and takes them back. The pool owns the idle ones; a lent coin belongs to its
 * borrower, and _使用中 only refers to it. It comes back through 回收 or 归还, or is written off by 丢失;
 * these go through 停止使用, so a coin reported twice is counted once. _管理数量 covers idle and lent
 * coins together.
 */
#include "code/掉落/coin_pool.h"
#include "code/掉落/掉落货币.h"
#include "engine/data/resources.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(CoinPool, field_range("金币初始池大小", 0, 200), field_range("渡鸦铜币初始池大小", 0, 200),
              field_range("单次扩展数量", 1, 100), field_range("最大池大小", 0, 1000))
DEFINE_FIELDS(CoinPool::统计)

CoinPool::CoinPool() = default;
// Defined here because the header only declares 掉落货币, and destroying the idle coins needs the
// whole type.
CoinPool::~CoinPool() = default;

void CoinPool::ready() {
	auto& 资源 = tree()->resources();
	if (!金币场景) 金币场景 = 资源.load<PackedScene>(默认金币场景);
	if (!渡鸦铜币场景) 渡鸦铜币场景 = 资源.load<PackedScene>(默认渡鸦铜币场景);
	制作(金币场景, 金币初始池大小);
	制作(渡鸦铜币场景, 渡鸦铜币初始池大小);
}

void CoinPool::制作(const Res<PackedScene>& 场景, int 数量) {
	if (!场景) return;
	// With a limit of 50 and 45 coins managed, a request for 10 makes 5.
	if (最大池大小 > 0) 数量 = std::min(数量, 最大池大小 - _管理数量);
	for (int i = 0; i < 数量; i++) {
		auto 货币 = 场景->make<掉落货币>();
		if (!货币) return;
		货币->池托管 = true;
		货币->来源场景路径 = 场景->path();
		货币->需要回收.connect(*this, &CoinPool::回收);
		货币->left_tree.connect(*this, &CoinPool::丢失, Ref<掉落货币>(*货币));
		_空闲[场景->path()].push_back(std::move(货币));
		_管理数量++;
	}
}

std::unique_ptr<掉落货币> CoinPool::取出货币实例(const Res<PackedScene>& 目标场景) {
	if (!目标场景) return nullptr;
	auto& 空闲 = _空闲[目标场景->path()];
	// At least one coin is tried, even if 单次扩展数量 is 0.
	if (空闲.empty()) 制作(目标场景, std::max(单次扩展数量, 1));
	if (空闲.empty()) return nullptr;
	auto 货币 = std::move(空闲.back());
	空闲.pop_back();
	货币->准备复用();
	_使用中.emplace_back(*货币);
	return 货币;
}

bool CoinPool::停止使用(掉落货币& 货币) {
	auto 找到 = std::ranges::find(_使用中, Ref<掉落货币>(货币));
	if (找到 == _使用中.end()) return false;
	*找到 = _使用中.back();
	// The order doesn't matter, so the last entry fills the gap.
	_使用中.pop_back();
	return true;
}

void CoinPool::回收(掉落货币& 货币) {
	if (!停止使用(货币)) return;
	// 制作 keeps to the limit, so this is only reached after 最大池大小 was lowered.
	if (最大池大小 > 0 && _管理数量 > 最大池大小) {
		_管理数量--;
		货币.free_later();
	} else
		_空闲[货币.来源场景路径].emplace_back(static_cast<掉落货币*>(货币.detach().release()));
}

void CoinPool::归还(std::unique_ptr<掉落货币> 货币) {
	if (货币 && 停止使用(*货币)) _空闲[货币->来源场景路径].push_back(std::move(货币));
}

void CoinPool::丢失(Ref<掉落货币> 货币) {
	// 回收 removes the coin from _使用中 before it detaches it, so leaving the tree that way isn't
	// taken for a loss.
	if (!货币 || !停止使用(*货币)) return;
	货币->池托管 = false;
	_管理数量--;
}

CoinPool::统计 CoinPool::获取对象池统计() const {
	统计 答 = {.active = int(_使用中.size()),
	           .managed = _管理数量,
	           .initial_coin_size = 金币初始池大小,
	           .initial_copper_size = 渡鸦铜币初始池大小,
	           .expand_step = 单次扩展数量,
	           .max_size = 最大池大小};
	for (auto& [路径, 空闲] : _空闲) 答.idle += int(空闲.size());
	return 答;
}
