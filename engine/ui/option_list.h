#pragma once
#include "engine/ui/button.h"

// Something that can be chosen: what the player reads, and what it means to the game.
struct Option {
	std::string text;
	Id id;
	Value value;
	STRUCT_FIELDS(Option, text, id, value)
};

// Shows the chosen one of several options; a tap opens them all, above everything else.
class OptionList : public Button {
public:
	Signal<int> chosen; // emitted only when the player chooses; the index of the option

	std::vector<Option> options;
	// The index of the chosen option; −1: none.
	int index() const { return _index; }
	void set_index(int index);
	const Option* option() const;
	// Chooses an option by its id. Answers false where there is no such option.
	bool choose(Id id);

	void open();
	void close();
	bool is_open() const { return bool(_opened); }
	void draw_over(Canvas& canvas) override;

	OptionList();
	FIELDS(OptionList, Button, options)

protected:
	void engine_enter() override;
	void engine_exit() override;

private:
	void take(int index);
	int _index = -1;
	Ref<Layer> _opened;
};
