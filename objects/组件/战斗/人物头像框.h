#pragma once
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/角色绑定.h"
#include "objects/组件/背包/投放目标.h"

class Material;
class PictureBox;
class 装备栏;

// A hero's portrait. In a run with two heroes it is grey while its hero is down. Consumables and equipment that are
// dropped on it go to him.
class 人物头像框 : public Panel, public 消耗品投放目标 {
public:
	Signal<bool> 阵亡显示变化; // whether the portrait is grey; sent after each check, also without a change

	void 绑定角色(主角色* 角色); // also resets the picture to the default portrait
	void 绑定投喂目标角色(主角色* 角色);
	void 设置头像纹理(Res<Picture> 纹理);    // sets the default portrait; null is ignored
	void 设置头像(const Res<Picture>& 纹理); // null: the default portrait
	bool 是否显示阵亡() const { return _阵亡显示; }
	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	bool 可以接收(const 投放物& 物) override;
	投放结果 尝试接收(const 投放物& 物) override;

	Ref<PictureBox> 头像图像;   // by default the first picture below the frame
	Res<Material> 阵亡灰度材质; // makes the whole frame grey while the hero is down

	void enter() override;
	void ready() override;
	FIELDS(人物头像框, Panel, 头像图像, 阵亡灰度材质)

protected:
	主角色* 投放目标角色() override;

private:
	void 重新连接();
	装备栏* 所属装备栏();
	bool 是双人局() const;
	void 刷新阵亡显示();

	角色绑定 _绑定{*this};
	Res<Picture> _默认头像;
	bool _阵亡显示 = false;
};
