#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class ParticleFlight;

// What a breath of fire looks like. It is made of pieces, one behind the other from the mouth on.
struct 喷火形态 {
	double 长度, 半高;
	int 分段数;
	double 颗粒大小;
	double 喷口半高倍率, 末端半高倍率, 峰值位置; // narrow at the mouth, widest at the peak
	Color 内焰颜色, 中焰颜色, 外焰颜色;

	// Where on the way from the mouth (0) to the end (1) the middle of a piece lies.
	double 位置(int 第几段) const { return (第几段 + 0.5) / 分段数; }
	double 半高倍率(double 位置) const;
	Res<ParticleFlight> 创建飞行方式(int 第几段) const;
	bool operator==(const 喷火形态&) const = default;
};

// How the sparks of each piece fly, kept for all breaths that look the same.
class 喷火粒子库 : public Node {
public:
	using 各段 = std::vector<Res<ParticleFlight>>;
	const 各段& 获取飞行方式(const 喷火形态& 形态);
	static 各段 创建飞行方式(const 喷火形态& 形态);

	~喷火粒子库() override;
	FIELDS(喷火粒子库, Node)

private:
	std::vector<std::pair<喷火形态, 各段>> _已有;
};
