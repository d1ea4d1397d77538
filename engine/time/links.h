#pragma once
#include "engine/std.h"

template <class T> class Links;

// Base class for entries of an intrusive list (Links): the list allocates nothing, and an entry removes itself when it
// is destroyed. Use it as `class T : public Linked<T>`.
template <class T> class Linked {
public:
	Linked() = default;
	Linked(const Linked&) = delete;
	Linked& operator=(const Linked&) = delete;
	~Linked() { unlink(); }
	bool linked() const { return _after != this; }
	void unlink() {
		_before->_after = _after;
		_after->_before = _before;
		_before = _after = this;
	}

private:
	friend class Links<T>;
	Linked *_before = this, *_after = this;
};

// An intrusive list of `Linked` entries. The list does not own them.
template <class T> class Links {
public:
	Links() = default;
	// Moves all entries of another list into this one.
	Links(Links&& other) noexcept { take(other); }
	~Links() {
		while (auto item = first()) item->unlink();
	}

	bool empty() const { return !_ends.linked(); }
	T* first() const { return empty() ? nullptr : static_cast<T*>(_ends._after); }
	T* after(const T& item) const {
		auto next = static_cast<const Linked<T>&>(item)._after;
		return next == &_ends ? nullptr : static_cast<T*>(next);
	}
	// Adds an entry at the end, and removes it from the list that contained it before.
	void add(T& item) {
		Linked<T>& entry = item;
		entry.unlink();
		entry._before = _ends._before;
		entry._after = &_ends;
		entry._before->_after = _ends._before = &entry;
	}
	void take(Links& other) {
		while (auto item = other.first()) add(*item);
	}

private:
	Linked<T> _ends;
};

// A list for entries that are called in every frame. Entries may be added and removed during these calls; new ones are
// called in the same round.
template <class T> class WalkedLinks {
public:
	void add(T& item) { (_ahead.empty() ? _all : _ahead).add(item); }
	template <class Call> void walk(Call call) {
		_ahead.take(_all);
		while (T* item = _ahead.first()) {
			_all.add(*item);
			call(*item);
		}
	}

private:
	Links<T> _all, _ahead;
};
