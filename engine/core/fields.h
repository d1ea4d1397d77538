#pragma once
#include "engine/core/for_each.h"
#include "engine/core/math.h"
#include "engine/core/object.h"
#include "engine/core/value.h"

// A class lists its fields once, at its end:
//
//     class NormalAttackAnimationEntry : public Resource {
//     public:
//         Id 动画名;
//         double 权重 = 1;
//         FIELDS(NormalAttackAnimationEntry, Resource, 动画名, 权重)
//     };
//
// Its .cpp file makes a table of the list, and can add more, such as the range of a field:
//
//     DEFINE_FIELDS(NormalAttackAnimationEntry, field_range("权重", 0, 100))
//
// A class that is used only through data needs no header: define it in a .cpp file, in an anonymous namespace, followed
// by its table. Its name must still be unique in the whole program, since data find the class by its name.
//
// The table serves the loader, copies, comparison, scene files, animations, tweens and debug tools. A plain struct uses
// STRUCT_FIELDS(Type, a, b) in the same way, an enum ENUM_NAMES(Type, A, B) after its definition. Field types: bool,
// whole numbers, reals, std::string, Id, Vec2, Rect, Color, enums, Value, Res<T>, Ref<T> (a node; data give its path,
// starting at the node that has the field), structs, and std::vector, std::optional and std::map<Id, …> of these.

class ClassInfo;
class Resource;
template <class T> class Res;

// Reads values from data into fields. Subclasses find the resources and nodes that a value refers to, and report errors
// with their place in the authored files.
class FieldReader {
public:
	virtual ~FieldReader() = default;
	// Returns the resource for a value: the path of a resource, or a dictionary that defines a new one by its class
	// ("类") and fields. Null when there is no such resource.
	virtual Resource* resource(const Value& value, const ClassInfo& expected) = 0;
	// Finds the node at `path` and stores it in `target`. The node must exist already, so fields that name nodes are
	// read after the whole scene has been built (see FieldSet).
	virtual void node(const Value& path, void* target, const struct FieldType& type) = 0;
	virtual void error(std::string text) = 0;
	// enter() and leave() keep `_way` up to date: call enter() before reading an entry of a dictionary or list, and
	// leave() after it.
	void enter(std::string_view key) { _way.push_back({key, 0}); }
	void enter(std::size_t index) { _way.push_back({{}, index}); }
	void leave() { _way.pop_back(); }

protected:
	struct Step {
		std::string_view key;
		std::size_t index; // used in a list, where `key` is empty
		std::string text() const { return key.empty() ? std::to_string(index) : std::string(key); }
	};
	// The keys and indices that lead to the value that is being read. Errors are reported with this place.
	std::vector<Step> _way;
};

struct EnumName {
	Id name;
	std::int64_t value;
};

// Describes a C++ type: how to copy, compare, read and write its values.
struct FieldType {
	enum class Kind : std::uint8_t {
		Bool,
		Int,
		Real,
		Text,
		Id,
		Vec2,
		Rect,
		Color,
		Enum,
		Value,
		Resource,
		Node,
		Struct,
		List,
		Optional,
		Map
	};
	Kind kind;
	std::size_t size;
	void (*construct)(void* at);
	void (*destroy)(void* at);
	void (*copy)(void* to, const void* from);
	bool (*equal)(const void*, const void*);
	// Returns false after reporting an error to the reader; the target then keeps its old value.
	bool (*read)(void* to, const Value& value, FieldReader& reader);
	Value (*write)(const void* from);
	// Interpolates from a to b (k = 0 gives a, k = 1 gives b); null for types that cannot be animated.
	void (*mix)(void* to, const void* a, const void* b, double k) = nullptr;
	// For lists, optionals and maps: the type of their elements.
	const FieldType* element = nullptr;
	// For structs, resources and nodes: returns their class (a function, since two classes can refer to each other).
	const ClassInfo& (*class_info)() = nullptr;
	// For resources and nodes: stores the object if it is of the right class, else returns false.
	bool (*take)(void* to, Object* object) = nullptr;
	Object* (*object)(const void* from) = nullptr;
	// For lists, maps and optionals: calls `call` with each element.
	void (*each)(void* list, const std::function<void(void* element)>& call) = nullptr;
	std::span<const EnumName> names;
};

struct Field {
	Id name;
	const FieldType* type = nullptr;
	std::size_t offset = 0;
	// Set only for properties, which are read and written through functions. `to` and `from` point to a value of the
	// field's type.
	void (*getter)(const void* owner, void* to) = nullptr;
	void (*setter)(void* owner, const void* from) = nullptr;
	double minimum = -std::numeric_limits<double>::infinity(), maximum = std::numeric_limits<double>::infinity();

	const void* at(const void* owner) const { return static_cast<const std::byte*>(owner) + offset; }
	void* at(void* owner) const { return static_cast<std::byte*>(owner) + offset; }
	// `to` and `from` point to a value of the field's type. get(), set() and copy() do not call `field_changed`;
	// `set_field` below does.
	void get(const void* owner, void* to) const;
	void set(void* owner, const void* from) const;
	void copy(void* to_owner, const void* from_owner) const;
	bool equal(const void* owner, const void* other_owner) const;
	// Checks type and range; a wrong value is reported and changes nothing.
	bool read(void* owner, const Value& value, FieldReader& reader) const;
	// Like read(), but stores the result in `to`, a value of the field's type, instead of in an owner.
	bool read_value(void* to, const Value& value, FieldReader& reader) const;
	Value write(const void* owner) const;
};

// A member function that animation tracks and debug tools can call by its name.
struct Operation {
	Id name;
	int parameters;
	void (*call)(Object& owner, std::span<const Value> arguments);
};

class ClassInfo {
public:
	Id name;
	const ClassInfo* base = nullptr;
	// Null if the class is abstract.
	Object* (*create)() = nullptr;

	// All fields, including inherited ones. Those of the base classes come first.
	const std::vector<Field>& fields() const { return _fields; }
	const Field* field(Id name) const;
	const Operation* operation(Id name) const;
	bool is(const ClassInfo& other) const;
	static const ClassInfo* find(Id name);
	static std::vector<const ClassInfo*> all();

	// Used by DEFINE_FIELDS.
	void add(const Field& field);
	void add(const Operation& operation);
	Field* field_to_change(Id name);

private:
	std::vector<Field> _fields;
	std::vector<Operation> _operations;
	std::unordered_map<Id, std::uint32_t> _by_name;
};

// Returns the object as a T, or null if it is none. Like dynamic_cast, but many times as fast for classes with FIELDS.
template <class T, class From> T* object_cast(From* object) {
	using Class = std::remove_const_t<T>;
	if constexpr (std::derived_from<Class, std::remove_const_t<From>> && std::derived_from<From, Object>)
		if constexpr (std::same_as<decltype(&Class::class_info), const ClassInfo& (Class::*)() const>) // has FIELDS
			return object && object->class_info().is(Class::static_class()) ? static_cast<T*>(object) : nullptr;
	return dynamic_cast<T*>(object);
}

template <class T> const FieldType& field_type();

// An optional argument of DEFINE_FIELDS, such as the range of a field. `apply` adds it to the class's table.
struct ClassPart {
	std::function<void(ClassInfo&)> apply;
};
ClassPart field_range(Id field, double minimum, double maximum);

namespace fields_detail {
template <class> struct MemberFunction;
template <class C, class R, class... A> struct MemberFunction<R (C::*)(A...)> {
	using Class = C;
	using Arguments = std::tuple<std::decay_t<A>...>;
};
template <class C, class R, class... A> struct MemberFunction<R (C::*)(A...) const> : MemberFunction<R (C::*)(A...)> {};
template <class C, class R, class... A>
struct MemberFunction<R (C::*)(A...) noexcept> : MemberFunction<R (C::*)(A...)> {};

struct ValueOnly : FieldReader {
	Resource* resource(const Value&, const ClassInfo&) override { return nullptr; }
	void node(const Value&, void*, const FieldType&) override {}
	void error(std::string) override {}
};

template <auto function> void call_with_values(Object& owner, std::span<const Value> values) {
	using Function = MemberFunction<decltype(function)>;
	ValueOnly reader;
	std::size_t next = 0;
	auto read = [&]<class T>(T& argument) {
		if (next < values.size()) field_type<T>().read(&argument, values[next++], reader);
	};
	auto call = [&](auto&... arguments) {
		(read(arguments), ...);
		(static_cast<typename Function::Class&>(owner).*function)(arguments...);
	};
	typename Function::Arguments arguments;
	std::apply(call, arguments);
}
}

// Adds a field that is read and written through functions: field_property<&Shape::size, &Shape::set_size>("size").
template <auto getter, auto setter> ClassPart field_property(Id name) {
	using Owner = typename fields_detail::MemberFunction<decltype(setter)>::Class;
	using T = std::tuple_element_t<0, typename fields_detail::MemberFunction<decltype(setter)>::Arguments>;
	return {[name](ClassInfo& info) {
		Field field;
		field.name = name;
		field.type = &field_type<T>();
		field.getter = [](const void* owner, void* to) {
			*static_cast<T*>(to) = (static_cast<const Owner*>(owner)->*getter)();
		};
		field.setter = [](void* owner, const void* from) {
			(static_cast<Owner*>(owner)->*setter)(*static_cast<const T*>(from));
		};
		info.add(field);
	}};
}

// Lets data call a member function: field_operation<&Weapon::启用攻击框>("启用攻击框"). Missing arguments are 0 or
// empty.
template <auto function> ClassPart field_operation(Id name) {
	using Arguments = typename fields_detail::MemberFunction<decltype(function)>::Arguments;
	return {[name](ClassInfo& info) {
		info.add(Operation{name, int(std::tuple_size_v<Arguments>), fields_detail::call_with_values<function>});
	}};
}

// Sets a field by its name. Returns false if there is no such field or the value has the wrong type or range.
bool set_field(Object& object, Id field, const Value& value);
Value get_field(const Object& object, Id field);
bool call_operation(Object& object, Id operation, std::span<const Value> arguments = {});
// Copies every field that both classes have.
void copy_fields(Object& to, const Object& from);

// Registers a class by its name before main. Two classes with the same name end the program, since data could use only
// one of them.
struct ClassRegistration {
	ClassRegistration(Id name, const ClassInfo& (*info)(), const char* file, int line);
};

#define FIELDS_VISIT(field) visit(Id(#field), &Self::field);
#define FIELDS_COMMON(Class, ...)                                                                                      \
	static const ClassInfo& static_class();                                                                            \
	template <class Visitor> static void visit_fields(Visitor& visit) {                                                \
		using Self [[maybe_unused]] = Class;                                                                           \
		FOR_EACH(FIELDS_VISIT, __VA_ARGS__)                                                                            \
	}
#define FIELDS(Class, Base, ...)                                                                                       \
public:                                                                                                                \
	using FieldsBase = Base;                                                                                           \
	const ClassInfo& class_info() const override { return static_class(); }                                            \
	FIELDS_COMMON(Class, __VA_ARGS__)
#define STRUCT_FIELDS(Struct, ...)                                                                                     \
	using FieldsBase = void;                                                                                           \
	FIELDS_COMMON(Struct, __VA_ARGS__)                                                                                 \
	bool operator==(const Struct&) const = default;

#define DEFINE_FIELDS(Class, ...)                                                                                      \
	const ClassInfo& Class::static_class() {                                                                           \
		static const ClassInfo info = fields_detail::make_class<Class>(#Class, {__VA_ARGS__});                         \
		return info;                                                                                                   \
	}                                                                                                                  \
	static const ClassRegistration FIELDS_JOIN(class_registration_, __LINE__)(#Class, &Class::static_class,            \
	                                                                          __FILE_NAME__, __LINE__);
#define FIELDS_JOIN(a, b) FIELDS_JOIN_AGAIN(a, b)
#define FIELDS_JOIN_AGAIN(a, b) a##b

#define ENUM_NAMES_ENTRY(entry) EnumName{#entry, std::int64_t(Enum::entry)},
#define ENUM_NAMES(Type, ...)                                                                                          \
	inline std::span<const EnumName> enum_names(Type) {                                                                \
		using Enum = Type;                                                                                             \
		static constexpr EnumName names[] = {FOR_EACH(ENUM_NAMES_ENTRY, __VA_ARGS__)};                                 \
		return names;                                                                                                  \
	}

#include "engine/core/field_types.h"
