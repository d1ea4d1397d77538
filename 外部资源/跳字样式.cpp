#include "外部资源/跳字样式.h"
#include "engine/ui/look.h"

DEFINE_FIELDS(跳字样式, field_range("存续时间", 0.2, 3), field_range("水平漂移速度", 0, 80),
              field_range("最小上抛速度", 0, 400), field_range("最大上抛速度", 0, 400), field_range("下落重力", 0, 800),
              field_range("淡出开始比例", 0, 1), field_range("震颤幅度", 0, 20), field_range("震颤频率", 0, 60))
