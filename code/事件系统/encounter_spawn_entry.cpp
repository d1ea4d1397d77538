#include "code/事件系统/encounter_spawn_entry.h"
#include "engine/draw/picture.h"
#include "engine/draw/sprite.h"
#include "engine/system/text.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(EncounterSpawnEntry, field_range("生成延迟", 0, 60), field_range("出生距离覆盖", 0, 4000))

namespace {
bool 是随机后缀(std::string_view 文本) {
	return 文本.size() >= 6 && 文本.find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
}
}

double EncounterSpawnEntry::获取出生方向符号(double 默认符号) const {
	if (出生方向 == SpawnDirection::USE_SYSTEM_DEFAULT) return 默认符号 < 0 ? -1 : 1;
	return 出生方向 == SpawnDirection::LEFT ? -1 : 1;
}

std::string EncounterSpawnEntry::获取有效图鉴标识() const { return first_text({图鉴稳定标识, name(), 备注名称}); }

std::string EncounterSpawnEntry::获取图鉴归类标识() const {
	if (auto 归类 = first_text({图鉴归类标识}); !归类.empty()) return 归类;
	auto 标识 = 获取有效图鉴标识();
	auto 末段 = 标识.rfind('_');
	if (末段 != std::string::npos && 是随机后缀(std::string_view(标识).substr(末段 + 1))) 标识.erase(末段);
	return 标识;
}

std::string EncounterSpawnEntry::获取图鉴显示名称() const {
	return first_text({图鉴显示名称, 备注名称, 获取有效图鉴标识()});
}

Res<Picture> EncounterSpawnEntry::获取图鉴纹理() const {
	if (图鉴纹理 || !敌人场景) return 图鉴纹理;
	auto 敌人 = 敌人场景->make();
	auto 图形 = 敌人 ? 敌人->child("graphics") : nullptr;
	auto 精灵 = 图形 ? 图形->first<Sprite>() : nullptr;
	if (!精灵 && 敌人) 精灵 = 敌人->first<Sprite>();
	if (!精灵 || !精灵->picture) return nullptr;
	Rect 首帧 = 精灵->region.value_or(Rect{{}, 精灵->picture->whole});
	首帧.size = 首帧.size / Vec2{double(精灵->columns), double(精灵->rows)};
	auto 画面 = 精灵->picture->part(首帧);
	auto 可见 = 画面->visible_box(0.02);
	return 可见.size == Vec2() ? 画面 : 画面->part(可见);
}
