#include "code/技能系统/runtime/防守反击窗口.h"

bool 防守反击窗口::开始(const SkillContext& context, const Res<GuardCounterWindowEffectData>& 效果) { return false; }

void 防守反击窗口::通知完全免伤拦截(const Record& 攻击数据, const HitResult& 结果) {}

void 防守反击窗口::完成(int cast_uid) {}

void 防守反击窗口::取消() {}
