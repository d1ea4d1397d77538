#include "code/shop_item/补给/daily_refresh_ticket_shop_item.h"

DEFINE_FIELDS(DailyRefreshTicketShopItem, field_range("每日限定次数", 1, 99), field_range("发放刷新券数量", 1, 99),
              field_range("渡鸦铜币价格", 0, 1000000))
