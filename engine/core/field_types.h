/*
 * Turns a C++ type into a FieldType, a table of functions on untyped pointers, so that other code
 * can construct, copy, compare, read and write a field without knowing its type. field_type<T>()
 * builds the table once through make_type, which picks a branch by the properties of T. Lists,
 * maps and optionals ask field_type for their element's table, so nested types work by recursion.
 * make_class joins these tables with names and offsets into the ClassInfo of a class. A `read`
 * function in a table that returns false leaves its target as it was.
 */
#pragma once
// The templates of fields.h that describe each C++ type. Only fields.h includes this file.
#include "engine/core/fields.h"

namespace fields_detail {

// Reading and writing of the types that need no template.
bool read_bool(void* to, const Value&, FieldReader&);
bool read_text(void* to, const Value&, FieldReader&);
bool read_id(void* to, const Value&, FieldReader&);
bool read_vec2(void* to, const Value&, FieldReader&);
bool read_rect(void* to, const Value&, FieldReader&);
bool read_color(void* to, const Value&, FieldReader&);
// Writes field by field straight into `to`, so a failure can leave earlier fields changed. The
// struct branch of make_type therefore passes it a copy.
bool read_struct(void* to, const Value&, FieldReader&, const ClassInfo&);
// Both bounds are inclusive. An empty result means that the error has already been reported to the
// reader.
std::optional<std::int64_t> read_int(const Value&, FieldReader&, std::int64_t minimum, std::int64_t maximum);
std::optional<double> read_real(const Value&, FieldReader&);
std::optional<std::int64_t> read_enum(const Value&, FieldReader&, std::span<const EnumName>);
Resource* read_resource(const Value&, FieldReader&, const ClassInfo&);
Value write_struct(const void* from, const ClassInfo&);
Value write_enum(std::int64_t value, std::span<const EnumName>);
Value write_resource(const Resource* resource);
Value write_vec2(const Vec2&);
Value write_rect(const Rect&);
Value write_color(const Color&);
bool wrong_kind(const Value&, FieldReader&, const char* wanted);

// Tells make_type whether T is a container. The specialisations inherit the false flags and hide
// one of them: for std::vector<int>, `list` is true while `map` and `optional` stay false. Only
// maps with Id keys match, since Id is the key that a dictionary's text is turned into.
template <class T> struct Element { static constexpr bool list = false, optional = false, map = false; };
template <class T> struct Element<std::vector<T>> : Element<void> {
	static constexpr bool list = true;
	using Type = T;
};
template <class T> struct Element<std::optional<T>> : Element<void> {
	static constexpr bool optional = true;
	using Type = T;
};
template <class T> struct Element<std::map<Id, T>> : Element<void> {
	static constexpr bool map = true;
	using Type = T;
};

// Fills the entries that have the same form for any T; the branches of make_type add the rest. The
// caller of `construct` provides memory of at least `size` bytes, aligned for T, and `destroy`
// ends the value without freeing that memory. `copy` assigns, so its target must already hold a
// live value.
template <class T> FieldType common(FieldType::Kind kind) {
	FieldType type;
	type.kind = kind;
	type.size = sizeof(T);
	// The parentheses matter: T() starts a number at 0, while plain T would leave it undefined.
	type.construct = [](void* at) { new (at) T(); };
	type.destroy = [](void* at) { static_cast<T*>(at)->~T(); };
	type.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
	type.equal = [](const void* a, const void* b) -> bool {
		return *static_cast<const T*>(a) == *static_cast<const T*>(b);
	};
	return type;
}

template <class T> void mix(void* to, const void* a, const void* b, double k) {
	*static_cast<T*>(to) = lerp(*static_cast<const T*>(a), *static_cast<const T*>(b), k);
}

// Puts an object into a handle if its dynamic type fits. A null object clears the handle and
// counts as success; an object of the wrong class returns false and leaves the handle alone.
template <class Handle, class Target> bool take(void* to, Object* object) {
	auto target = dynamic_cast<Target*>(object);
	if (object && !target) return false;
	*static_cast<Handle*>(to) = Handle(target);
	return true;
}

// The order of the branches matters: bool is also a std::integral type, so it must be caught
// before the integers. Handles are recognised by their member types ResTarget and RefTarget, and
// whatever matches nothing is taken for a struct. `if constexpr` drops the branches not chosen, so
// a branch may use operations that only its own types have.
template <class T> FieldType make_type() {
	using Kind = FieldType::Kind;
	FieldType type;
	if constexpr (std::same_as<T, bool>) {
		type = common<T>(Kind::Bool);
		type.read = read_bool;
		type.write = [](const void* from) { return Value(*static_cast<const bool*>(from)); };
	} else if constexpr (std::integral<T>) {
		type = common<T>(Kind::Int);
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			// For types under 8 bytes the limits of T apply, so std::uint8_t accepts 0 to 255. An
			// 8-byte type stops at the largest signed value, because the maximum of an unsigned
			// one would turn into -1 in std::int64_t.
			auto number = read_int(value, reader, std::int64_t(std::numeric_limits<T>::min()),
			                       sizeof(T) < 8 ? std::int64_t(std::numeric_limits<T>::max())
			                                     : std::numeric_limits<std::int64_t>::max());
			if (number) *static_cast<T*>(to) = T(*number);
			return number.has_value();
		};
		type.write = [](const void* from) { return Value(*static_cast<const T*>(from)); };
		// Mixes as doubles and rounds at the end instead of cutting off: from 1 to 4 at k = 0.6
		// gives 2.8, which becomes 3.
		type.mix = [](void* to, const void* a, const void* b, double k) {
			*static_cast<T*>(to) =
			    T(round_to_int(lerp(double(*static_cast<const T*>(a)), double(*static_cast<const T*>(b)), k)));
		};
	} else if constexpr (std::floating_point<T>) {
		type = common<T>(Kind::Real);
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			auto number = read_real(value, reader);
			if (number) *static_cast<T*>(to) = T(*number);
			return number.has_value();
		};
		type.write = [](const void* from) { return Value(double(*static_cast<const T*>(from))); };
		type.mix = [](void* to, const void* a, const void* b, double k) {
			*static_cast<T*>(to) = T(lerp(double(*static_cast<const T*>(a)), double(*static_cast<const T*>(b)), k));
		};
	} else if constexpr (std::same_as<T, std::string>) {
		type = common<T>(Kind::Text);
		type.read = read_text;
		type.write = [](const void* from) { return Value(*static_cast<const std::string*>(from)); };
	} else if constexpr (std::same_as<T, Id>) {
		type = common<T>(Kind::Id);
		type.read = read_id;
		type.write = [](const void* from) { return Value(*static_cast<const Id*>(from)); };
	} else if constexpr (std::same_as<T, Vec2>) {
		type = common<T>(Kind::Vec2);
		type.read = read_vec2;
		type.write = [](const void* from) { return write_vec2(*static_cast<const Vec2*>(from)); };
		type.mix = mix<Vec2>;
	} else if constexpr (std::same_as<T, Rect>) {
		type = common<T>(Kind::Rect);
		type.read = read_rect;
		type.write = [](const void* from) { return write_rect(*static_cast<const Rect*>(from)); };
		type.mix = [](void* to, const void* a, const void* b, double k) {
			auto &from = *static_cast<const Rect*>(a), &until = *static_cast<const Rect*>(b);
			*static_cast<Rect*>(to) = {lerp(from.position, until.position, k), lerp(from.size, until.size, k)};
		};
	} else if constexpr (std::same_as<T, Color>) {
		type = common<T>(Kind::Color);
		type.read = read_color;
		type.write = [](const void* from) { return write_color(*static_cast<const Color*>(from)); };
		type.mix = mix<Color>;
	} else if constexpr (std::same_as<T, Value>) {
		type = common<T>(Kind::Value);
		type.read = [](void* to, const Value& value, FieldReader&) { return *static_cast<Value*>(to) = value, true; };
		type.write = [](const void* from) { return *static_cast<const Value*>(from); };
	} else if constexpr (std::is_enum_v<T>) {
		type = common<T>(Kind::Enum);
		// T() only selects the overload of enum_names; its value is not looked up.
		type.names = enum_names(T());
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			auto number = read_enum(value, reader, enum_names(T()));
			if (number) *static_cast<T*>(to) = T(*number);
			return number.has_value();
		};
		type.write = [](const void* from) {
			return write_enum(std::int64_t(*static_cast<const T*>(from)), enum_names(T()));
		};
	} else if constexpr (requires { typename T::ResTarget; }) {
		using Target = typename T::ResTarget;
		type = common<T>(Kind::Resource);
		type.class_info = []() -> const ClassInfo& { return Target::static_class(); };
		type.take = take<T, Target>;
		type.object = [](const void* from) -> Object* {
			return const_cast<Target*>(static_cast<const T*>(from)->get());
		};
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			// Null is valid data and clears the handle. A resource that cannot be read, or is not
			// a Target, fails below and keeps the old one.
			if (value.is_null()) return *static_cast<T*>(to) = T(), true;
			auto target = dynamic_cast<Target*>(read_resource(value, reader, Target::static_class()));
			if (target) *static_cast<T*>(to) = T(target);
			return target != nullptr;
		};
		type.write = [](const void* from) { return write_resource(static_cast<const T*>(from)->get()); };
	} else if constexpr (requires { typename T::RefTarget; }) {
		using Target = typename T::RefTarget;
		type = common<T>(Kind::Node);
		// A reference may also point to an interface that does not derive from Object.
		// `class_info` is then left at its default, and `object` below needs its dynamic_cast to
		// get from the interface to the Object.
		if constexpr (std::is_base_of_v<Object, Target>)
			type.class_info = []() -> const ClassInfo& { return Target::static_class(); };
		type.take = take<T, Target>;
		type.object = [](const void* from) -> Object* {
			auto target = static_cast<const T*>(from)->get();
			return target ? const_cast<Object*>(dynamic_cast<const Object*>(target)) : nullptr;
		};
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			if (value.is_null()) return *static_cast<T*>(to) = T(), true;
			if (!value.as_text()) return wrong_kind(value, reader, "a path to a node");
			// The reader receives the address and type of the handle, so storing the node is its
			// task. The result is true whatever the reader does with the path.
			reader.node(value, to, field_type<T>());
			return true;
		};
		// A reference is written as null, so the path it was read from does not appear in the
		// output.
		type.write = [](const void*) { return Value(); };
	} else if constexpr (Element<T>::list) {
		using E = typename Element<T>::Type;
		type = common<T>(Kind::List);
		type.element = &field_type<E>();
		type.each = [](void* list, const std::function<void(void*)>& call) {
			// std::vector<bool> packs its elements into bits, which have no address to hand out,
			// so nothing is visited for it.
			if constexpr (!std::same_as<E, bool>)
				for (auto& element : *static_cast<T*>(list)) call(&element);
		};
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			auto list = value.as_list();
			if (!list) return wrong_kind(value, reader, "a list");
			// The new list is built aside and replaces the old one only if each element was read.
			// The loop goes on after a bad element, so one pass reports the errors of the later
			// ones too.
			T read(list->size());
			bool good = true;
			for (std::size_t i = 0; i < list->size(); i++) {
				reader.enter(i);
				if constexpr (std::same_as<E, bool>) {
					bool element = false;
					good &= read_bool(&element, (*list)[i], reader);
					read[i] = element;
				} else
					good &= field_type<E>().read(&read[i], (*list)[i], reader);
				reader.leave();
			}
			if (good) *static_cast<T*>(to) = std::move(read);
			return good;
		};
		type.write = [](const void* from) {
			Value::List list;
			// For std::vector<bool>, `element` binds to a temporary bool that lives until the end
			// of the loop body, so its address can be passed on.
			for (const E& element : *static_cast<const T*>(from)) list.push_back(field_type<E>().write(&element));
			return Value(std::move(list));
		};
	} else if constexpr (Element<T>::map) {
		using E = typename Element<T>::Type;
		type = common<T>(Kind::Map);
		type.element = &field_type<E>();
		type.each = [](void* map, const std::function<void(void*)>& call) {
			for (auto& [key, element] : *static_cast<T*>(map)) call(&element);
		};
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			auto dict = value.as_dict();
			if (!dict) return wrong_kind(value, reader, "a dictionary");
			T read;
			bool good = true;
			for (auto& [key, entry] : *dict) {
				reader.enter(key);
				// The lookup creates a default element under the key, and the entry is read into
				// it. Keys that were in the old map but are not in the data are gone afterwards.
				good &= field_type<E>().read(&read[Id(key)], entry, reader);
				reader.leave();
			}
			if (good) *static_cast<T*>(to) = std::move(read);
			return good;
		};
		type.write = [](const void* from) {
			Value::Dict dict;
			for (auto& [key, element] : *static_cast<const T*>(from))
				dict.set(key.text(), field_type<E>().write(&element));
			return Value(std::move(dict));
		};
	} else if constexpr (Element<T>::optional) {
		using E = typename Element<T>::Type;
		type = common<T>(Kind::Optional);
		type.element = &field_type<E>();
		type.each = [](void* optional, const std::function<void(void*)>& call) {
			if (auto& element = *static_cast<T*>(optional)) call(&*element);
		};
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			// Null always means "no value" here, even if E could itself be read from null, such as
			// an optional resource handle.
			if (value.is_null()) return static_cast<T*>(to)->reset(), true;
			// Starts from a fresh E, not from the present content. Fields that the data omits thus
			// get their defaults, unlike in the struct branch below.
			E element{};
			bool good = field_type<E>().read(&element, value, reader);
			if (good) *static_cast<T*>(to) = std::move(element);
			return good;
		};
		type.write = [](const void* from) {
			auto& element = *static_cast<const T*>(from);
			return element ? field_type<E>().write(&*element) : Value();
		};
	} else {
		static_assert(
		    requires { T::static_class(); }, "a field's type must be one of those listed in fields.h");
		type = common<T>(Kind::Struct);
		// Stores the function without calling it. A struct that holds a list of its own type would
		// otherwise ask for its class table while that table is still being built.
		type.class_info = T::static_class;
		type.read = [](void* to, const Value& value, FieldReader& reader) {
			// Starts from the present value, so fields that the data omits keep theirs: with a = 1
			// and b = 2, the data {b: 5} gives a = 1 and b = 5. Working on a copy also keeps the
			// target whole if a later field fails.
			T read = *static_cast<T*>(to);
			if (!read_struct(&read, value, reader, T::static_class())) return false;
			*static_cast<T*>(to) = std::move(read);
			return true;
		};
		type.write = [](const void* from) { return write_struct(from, T::static_class()); };
	}
	return type;
}

// Starts from a copy of the base's table, so inherited fields come first and those of T are added
// or replace one of the same name. The parts run last because they may change fields that must
// already be in the list, as field_range does.
template <class T> ClassInfo make_class(Id name, std::initializer_list<ClassPart> parts) {
	ClassInfo info;
	if constexpr (!std::is_void_v<typename T::FieldsBase>) info = T::FieldsBase::static_class();
	// These three entries came along with the base's copy and must be set anew. Otherwise a class
	// that cannot be default-constructed would keep the `create` of its base and produce objects
	// of the wrong class.
	info.name = name;
	info.base = nullptr;
	info.create = nullptr;
	if constexpr (!std::is_void_v<typename T::FieldsBase>) info.base = &T::FieldsBase::static_class();
	if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T>)
		info.create = []() -> Object* { return new T(); };
	auto visit = [&]<class M, class C>(Id field_name, M C::*member) {
		// Raw memory that stands in for a T while the offset of a member is worked out. No T is
		// constructed, so this also serves classes without a default constructor. A member that
		// starts 16 bytes after the beginning of `probe` gets the offset 16.
		alignas(T) static std::byte probe[sizeof(T)];
		Field field;
		field.name = field_name;
		field.type = &field_type<M>();
		field.offset = std::size_t(reinterpret_cast<std::byte*>(&(reinterpret_cast<T*>(probe)->*member)) - probe);
		info.add(field);
	};
	T::visit_fields(visit);
	for (auto& part : parts) part.apply(info);
	return info;
}
}

// Returns the same object for the same T on each call, so the address of a FieldType identifies
// the type. copy_fields relies on this when it compares pointers.
template <class T> const FieldType& field_type() {
	static const FieldType type = fields_detail::make_type<T>();
	return type;
}
