#pragma once
#include "engine/sound/device.h"
#include "engine/sound/music.h"
#include "engine/tree/node.h"

// Makes and mixes the samples that a player would hear, as fast as the game is played, and measures them.
class Ear : public SoundDevice {
public:
	Ear();
	~Ear() override;
	// Mixes and measures the next seconds, and adds them to this scene's numbers.
	void listen(const std::string& scene, double seconds);
	// By scene: its length in seconds; in dB, the loudness of music and effects (of the whole, and of the loudest three
	// seconds) and the highest peak; "together": the most starts of each sound within a twentieth of a second; "cut":
	// sounds that were cut off to make room for another sound; "heard": how often each sound was played.
	Value::Dict report() const;

protected:
	void begin(const Voice& voice) override;
	void changed(const Voice& voice) override;
	void cut(const Voice& voice) override;

private:
	struct Channel;
	struct Meter;
	struct Scene;
	const std::vector<float>& effect(const SoundEffect& effect);

	std::vector<std::unique_ptr<Channel>> _channels;
	std::map<std::pair<const SoundEffect*, int>, std::vector<float>> _effects;
	std::map<const SoundEffect*, int> _turns;
	// When each sound was started, within the last twentieth of a second.
	std::map<std::string, std::vector<double>> _starts;
	std::string _cut; // the sound that was cut last in this frame
	std::map<std::string, Scene> _scenes;
	Scene* _scene;
	double _time = 0;
};

// Tells the ear which scene is on the screen. Add it below the tree's root.
class Listener : public Node {
public:
	Listener() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	FIELDS(Listener, Node)
};
