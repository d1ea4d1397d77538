#pragma once

// A hero's child "CoreController" offers it: some cores keep him going when he is hit.
class 受击抗打断 {
public:
	virtual ~受击抗打断() = default;
	virtual bool 尝试消费受击抗打断() = 0; // uses one up, where there is one
};
