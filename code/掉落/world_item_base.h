#pragma once
#include "code/战斗/分组.h"
#include "code/掉落/场景物品接收者.h"
#include "engine/physics/moving_body.h"
#include "engine/time/tween.h"

class Area;
class BaseItemPhysicsNode;
class Layer;
class Material;
class Picture;
class PictureBox;
class Sprite;

// An item that lies in the battle's world. It bounces and settles, floats and shines, and is then pulled to a hero. A
// hero who touches it earlier picks it up immediately. The icon of an item that was picked up flies to the backpack,
// which has reserved a place for it.
class WorldItemBase : public MovingBody {
public:
	void 设置物品资源(Res<物品定义> 物品);
	const Res<物品定义>& 获取物品资源() const { return _item_resource; }
	void 设置初始速度(Vec2 速度);
	void 图形初始位置同步(); // the item floats around the present position of its graphics from now on

	Id item_id; // the item's id, used if no item was set; if no item has this id, the node's name is tried
	bool 优先保留场景贴图 = true;

	double 拾取延迟 = 0.35, 拾取失败重试延迟 = 0.8, 背包满后消失延迟 = 2;
	Id 主角色组名 = 分组::主角色; // empty: any body may pick the item up

	bool 启用延时吸附 = true;
	double 主角色吸附延迟 = 0.65;
	double 吸附加速度 = 2600, 吸附最大速度 = 1500; // 0: no cap
	double 吸附收集距离 = 14;
	bool 吸附时忽略场景碰撞 = true;

	double 浮动幅度 = 4, 浮动半周期 = 0.9;

	Color 描边颜色; // only used if no item is set; otherwise the item's rarity decides
	double 描边厚度 = 1.5;
	int ring_count = 16;
	bool 闪光启用 = true;
	Color 闪光颜色{1, 1, 1, 0.9f};
	double 闪光间隔 = 1.2, 闪光初始相位 = 0.5;
	double 闪光像素宽度 = 2, 闪光亮度 = 1, 闪烁强度 = 0.3, 像素化尺寸 = 1;

	static constexpr Id 飞行层组名 = "物品飞行层"; // the group of the layers in which icons fly
	int 飞行图标Canvas层级 = 90;
	double 飞行时间 = 0.45, 飞行顶峰停留时间 = 0;
	Vec2 飞行图标大小{24, 24}; // minimum size
	bool 飞行图标继承局内显示大小 = true;
	double 飞行结束缩放 = 1, 飞行抬升高度 = 34;

	void ready() override;
	void exit() override;
	void fixed(double delta) override;
	void frame(double delta) override;

	FIELDS(WorldItemBase, MovingBody, item_id, 优先保留场景贴图, 拾取延迟, 拾取失败重试延迟, 背包满后消失延迟,
	       主角色组名, 启用延时吸附, 主角色吸附延迟, 吸附加速度, 吸附最大速度, 吸附收集距离, 吸附时忽略场景碰撞,
	       浮动幅度, 浮动半周期, 描边颜色, 描边厚度, ring_count, 闪光启用, 闪光颜色, 闪光间隔, 闪光初始相位,
	       闪光像素宽度, 闪光亮度, 闪烁强度, 像素化尺寸, 飞行图标Canvas层级, 飞行时间, 飞行顶峰停留时间, 飞行图标大小,
	       飞行图标继承局内显示大小, 飞行结束缩放, 飞行抬升高度)

protected:
	// Tries to give the item to the player. Called when a hero touches the item, when it was pulled to a hero, and
	// again some time after a failed attempt.
	virtual void _try_collect();
	void _stop_float_loop();
	void _disable_world_collisions();
	void 停止活动(); // stops the item's movements and its shine
	void 提示(const std::string& 消息);

	bool _可拾取 = false, _正在拾取 = false, _正在吸附 = false;

private:
	void 刷新图标();
	Res<Material> 描边材质(bool 闪光) const;
	void 已经稳定();
	void 开始浮动();
	void 稍后可拾取(double 秒);
	void 尝试吸附();
	bool 可由其拾取(const Node& 节点) const;
	void 等待消失();
	bool 主角色全灭() const;

	void 飞向背包(场景物品接收者& 接收者, const 场景物品预留& 预留);
	PictureBox* 创建飞行图标();
	Vec2 飞行图标尺寸(const Picture& 图片) const;
	Task<> 飞行(Ref<PictureBox> 飞行图标, Vec2 终点);
	void 放下(bool 送达); // removes the flying icon, and completes or cancels the delivery to the backpack

	Res<物品定义> _item_resource;
	Ref<Node2D> _图形;
	Ref<Sprite> _贴图;
	Ref<Area> _吸取范围;
	Ref<BaseItemPhysicsNode> _物理;
	Res<Material> _材质;
	Vec2 _图形初始位置;
	Tween _浮动;
	double _闪光时钟 = 0;
	Ref<Node2D> _吸附目标;
	bool _吸附延时已结束 = false, _已经落地稳定 = false, _等待满包消失 = false;
	Ref<Layer> _飞行层;
	Ref<场景物品接收者> _接收者;
	int _预留标识 = 0;
};
