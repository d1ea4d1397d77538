#pragma once
#include "engine/ui/button.h"

// One option of a list: the text for the player and the id for the game.
struct Option {
	std::string text;
	Id id;
	Value value;
	STRUCT_FIELDS(Option, text, id, value)
};

// A button that shows the chosen option. A tap opens a list of all options above everything else.
class OptionList : public Button {
public:
	Signal<int> chosen; // the index of the option; emitted only when the player chooses it, not when code does

	std::vector<Option> options;
	// The index of the chosen option; −1: none.
	int index() const { return _index; }
	void set_index(int index);
	const Option* option() const;
	// Chooses an option by its id. Returns false if there is no such option.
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
