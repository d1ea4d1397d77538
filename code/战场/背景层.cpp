#include "code/战场/背景层.h"
#include "code/战场/循环场景.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(背景层, field_range("视差最少重复次数", 1, 21), field_range("视差额外重复块数", 0, 12),
              field_range("尺寸变化恢复帧数", 1, 8))

void 背景层::enter() {
	set_pause_mode(PauseMode::AlwaysRuns);
	tree()->view_resized.connect(*this, &背景层::_request_resize_recovery);
	defer([this] { _request_resize_recovery(); });
}

void 背景层::exit() { tree()->view_resized.disconnect(*this, &背景层::_request_resize_recovery); }

void 背景层::_request_resize_recovery() {
	_恢复请求.move_on();
	start(_run_resize_recovery(), _恢复请求);
}

Task<> 背景层::_run_resize_recovery() {
	for (int 帧 = 0; 帧 < 尺寸变化恢复帧数; 帧++) {
		if (!co_await next_frame()) co_return;
		_recover_background_layers();
	}
	if (auto 条带 = dynamic_cast<循环背景*>(parent())) 条带->请求刷新背景循环(2);
}

void 背景层::_recover_background_layers() {
	if (!视差背景层 && parent()) 视差背景层 = parent()->child<Parallax>("视差背景层");
	if (!目标相机) 目标相机 = 查找战斗相机(*this);
	set_visible(true);
	tint.a = 1;
	auto 视差层 = 视差背景层.alive();
	if (!视差层) return;
	视差层->set_visible(true);
	视差层->tint.a = 1;
	for (Node* 节点 : 视差层->children())
		if (auto 精灵 = dynamic_cast<Sprite*>(节点); 精灵 && 精灵->picture && 视差层->repeat_size.x <= 0)
			视差层->repeat_size.x = 精灵宽度(*精灵);
	// A landscape may contain parallax layers of its own.
	视差层->each(
	    [this](Node& 节点) {
		    if (auto 一层 = dynamic_cast<Parallax*>(&节点); 一层 && 一层->repeat_size.x > 0) _补足重复次数(*一层);
	    },
	    true);
}

void 背景层::_补足重复次数(Parallax& 视差层) const {
	const double 世界宽 = 目标相机 ? 可见世界宽度(*目标相机) : tree()->view_size().x;
	if (世界宽 <= 0) return;
	const int 次数 =
	    std::max(视差最少重复次数, int(std::ceil(世界宽 / 视差层.repeat_size.x)) + std::max(视差额外重复块数, 0));
	视差层.repeat_count = std::max(视差层.repeat_count, 次数 + (次数 % 2 == 0));
}
