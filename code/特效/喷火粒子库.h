#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class ParticleFlight;

// Shape and colours of a breath of fire. It consists of 分段数 pieces in a row, beginning at the mouth.
struct 喷火形态 {
	double 长度, 半高;
	int 分段数;
	double 颗粒大小;
	// Half height at the mouth and at the end, as shares of 半高. 峰值位置 is where the fire reaches 半高: 0 is the
	// mouth, 1 the end.
	double 喷口半高倍率, 末端半高倍率, 峰值位置;
	Color 内焰颜色, 中焰颜色, 外焰颜色;

	// The middle of a piece, from 0 at the mouth to 1 at the end.
	double 位置(int 第几段) const { return (第几段 + 0.5) / 分段数; }
	double 半高倍率(double 位置) const;
	Res<ParticleFlight> 创建飞行方式(int 第几段) const;
	bool operator==(const 喷火形态&) const = default;
};

// The flight data of each piece's sparks, shared by all breaths of the same shape.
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
