/*
 * Keeps the register of classes by name and carries out the work on their fields at run time.
 * Registration stores only a function; the table of a class is built when somebody first asks for
 * it. A value read by set_field or read_struct goes through Field::read, which checks the range,
 * to the `read` function of the type and from there to the readers at the end. These report a
 * problem to the FieldReader and return false. Fields with a getter or setter pass through a
 * Temporary, the others are reached directly in the object's memory.
 */
#include "engine/core/fields.h"
#include "engine/core/resource.h"
#include "engine/data/format.h"
#include "engine/system/text.h"

namespace {
// The file and line serve only the message about two classes with one name.
struct Registered {
	const ClassInfo& (*info)(); // returns the class's table; the first call creates this table
	const char* file;
	int line;
};

// All classes by their names. Each DEFINE_FIELDS adds its class here before main begins.
std::unordered_map<Id, Registered>& registered() {
	// A local static is created on first use. Registrations in different source files run before
	// main in no fixed order, so a global map might not exist yet when the first one arrives.
	static std::unordered_map<Id, Registered> classes;
	return classes;
}

const char* kind_name(const Value& value) {
	static constexpr const char* names[] = {"nothing", "true or false", "a whole number", "a number",
	                                        "a text",  "a list",        "a dictionary"};
	// The kind serves as the index, so the names must stay in the order of the kinds of Value.
	return names[int(value.kind())];
}

// Memory for a temporary value of any field type: on the stack if the value is small, else on the heap.
class Temporary {
public:
	// A value of up to 64 bytes lives in `_small`, a larger one in memory from operator new.
	// `type` is kept by reference and must outlive this object.
	explicit Temporary(const FieldType& type)
	    : _type(type), _at(type.size <= sizeof _small ? _small : ::operator new(type.size)) {
		type.construct(_at);
	}
	~Temporary() {
		// The value must be destroyed before its memory is released. Comparing with `_small` tells
		// whether there is heap memory to release.
		_type.destroy(_at);
		if (_at != _small) ::operator delete(_at);
	}
	void* get() { return _at; }

private:
	const FieldType& _type;
	alignas(16) std::byte _small[64];
	void* _at;
};
}

// try_emplace keeps the first entry, so its file and line are still there for the message when a
// second class brings the same name.
ClassRegistration::ClassRegistration(Id name, const ClassInfo& (*info)(), const char* file, int line) {
	auto [first, is_new] = registered().try_emplace(name, Registered{info, file, line});
	if (is_new) return;
	std::fprintf(stderr, "Two classes have the name %s: %s:%d and %s:%d\n", name.c_str(), first->second.file,
	             first->second.line, file, line);
	// Leaves without running the destructors of static objects, since their setup is still under
	// way.
	std::_Exit(1);
}

const ClassInfo* ClassInfo::find(Id name) {
	auto found = registered().find(name);
	return found == registered().end() ? nullptr : &found->second.info();
}

std::vector<const ClassInfo*> ClassInfo::all() {
	std::vector<const ClassInfo*> result;
	for (auto& [name, its] : registered()) result.push_back(&its.info());
	// The hash map has no defined order, so the result is sorted by name.
	std::ranges::sort(result, {}, &ClassInfo::name);
	return result;
}

// The pointer leads into `_fields`. Adding another field may move that vector's content and make
// the pointer invalid.
const Field* ClassInfo::field(Id name) const {
	auto found = _by_name.find(name);
	return found == _by_name.end() ? nullptr : &_fields[found->second];
}

Field* ClassInfo::field_to_change(Id name) { return const_cast<Field*>(field(name)); }

const Operation* ClassInfo::operation(Id name) const {
	auto found = std::ranges::find(_operations, name, &Operation::name);
	return found == _operations.end() ? nullptr : &*found;
}

// A class counts as itself. Tables are compared by address, so a copy of a ClassInfo would not
// match.
bool ClassInfo::is(const ClassInfo& other) const {
	for (auto info = this; info; info = info->base)
		if (info == &other) return true;
	return false;
}

// A field with a known name is replaced in its old place, so the indexes in `_by_name` stay right.
// If a base lists a, b and a subclass lists b again, the order remains a, b, on which read_row
// depends.
void ClassInfo::add(const Field& field) {
	if (auto old = field_to_change(field.name)) {
		*old = field;
		return;
	}
	_by_name.emplace(field.name, std::uint32_t(_fields.size()));
	_fields.push_back(field);
}

// Unlike a field, a replaced operation moves to the end of the list.
void ClassInfo::add(const Operation& operation) {
	std::erase_if(_operations, [&](auto& old) { return old.name == operation.name; });
	_operations.push_back(operation);
}

// Returns a step that make_class runs after the fields are listed. It may also name an inherited
// field: the subclass has its own copy of the entry, so the base keeps its range.
ClassPart field_range(Id field, double minimum, double maximum) {
	return {[=](ClassInfo& info) {
		auto found = info.field_to_change(field);
		assert(found && "a range for a field that is not in the list");
		found->minimum = minimum;
		found->maximum = maximum;
	}};
}

// `to` must already hold a live value of the field's type, since it is assigned to and not
// constructed.
void Field::get(const void* owner, void* to) const {
	if (getter)
		getter(owner, to);
	else
		type->copy(to, at(owner));
}

void Field::set(void* owner, const void* from) const {
	if (setter)
		setter(owner, from);
	else
		type->copy(at(owner), from);
}

// A field with a setter needs a getter too, because this function and `read` call the getter
// whenever a setter exists.
void Field::copy(void* to_owner, const void* from_owner) const {
	if (!setter) return type->copy(at(to_owner), at(from_owner));
	Temporary value(*type);
	getter(from_owner, value.get());
	setter(to_owner, value.get());
}

bool Field::equal(const void* owner, const void* other) const {
	if (!getter) return type->equal(at(owner), at(other));
	Temporary a(*type), b(*type);
	getter(owner, a.get());
	getter(other, b.get());
	return type->equal(a.get(), b.get());
}

// The bounds are inclusive: with a range of 0 to 1, the value 1 passes and 1.5 is reported. Only a
// value that is itself a number is checked; the numbers inside a list go on to the type unchecked.
bool Field::read_value(void* to, const Value& value, FieldReader& reader) const {
	if (auto number = value.as_real(); number && (*number < minimum || *number > maximum)) {
		reader.error("\"" + name.str() + "\" must lie between " + real_text(minimum) + " and " + real_text(maximum));
		return false;
	}
	return type->read(to, value, reader);
}

bool Field::read(void* owner, const Value& value, FieldReader& reader) const {
	if (!setter) return read_value(at(owner), value, reader);
	Temporary read(*type);
	// Loads the present value first, because a struct keeps the fields that the data omits. The
	// setter runs only after the whole value was read, so it does not see half-read data.
	getter(owner, read.get());
	if (!read_value(read.get(), value, reader)) return false;
	setter(owner, read.get());
	return true;
}

Value Field::write(const void* owner) const {
	if (!getter) return type->write(at(owner));
	Temporary value(*type);
	getter(owner, value.get());
	return type->write(value.get());
}

// Returns false for an unknown name or unsuitable value. field_changed is called only after a
// successful read, when the object already holds the new value.
bool set_field(Object& object, Id name, const Value& value) {
	auto field = object.class_info().field(name);
	fields_detail::ValueOnly reader;
	if (!field || !field->read(&object, value, reader)) return false;
	object.field_changed(name);
	return true;
}

Value get_field(const Object& object, Id name) {
	auto field = object.class_info().field(name);
	return field ? field->write(&object) : Value();
}

// The result tells whether the operation exists, not how its call went.
bool call_operation(Object& object, Id name, std::span<const Value> arguments) {
	auto operation = object.class_info().operation(name);
	if (operation) operation->call(object, arguments);
	return operation;
}

// Copies the fields that both classes have under the same name and with the same type, and skips
// the others. If both objects share one table, the lookup by name is not needed. field_changed is
// not called here.
void copy_fields(Object& to, const Object& from) {
	auto &mine = to.class_info(), &theirs = from.class_info();
	for (auto& field : mine.fields()) {
		auto other = &mine == &theirs ? &field : theirs.field(field.name);
		if (other && other->type == field.type) field.copy(&to, &from);
	}
}

const ClassInfo& Object::static_class() {
	static const ClassInfo info = [] {
		ClassInfo result;
		result.name = "Object";
		return result;
	}();
	return info;
}

namespace fields_detail {

// Always returns false, so that a reader can report and fail in one return statement.
bool wrong_kind(const Value& value, FieldReader& reader, const char* wanted) {
	reader.error(std::string("expected ") + wanted + ", found " + kind_name(value));
	return false;
}

bool read_bool(void* to, const Value& value, FieldReader& reader) {
	auto read = value.as_bool();
	if (!read) return wrong_kind(value, reader, "true or false");
	*static_cast<bool*>(to) = *read;
	return true;
}

bool read_text(void* to, const Value& value, FieldReader& reader) {
	auto read = value.as_text();
	if (!read) return wrong_kind(value, reader, "a text");
	*static_cast<std::string*>(to) = *read;
	return true;
}

bool read_id(void* to, const Value& value, FieldReader& reader) {
	auto read = value.as_text();
	if (!read) return wrong_kind(value, reader, "a name");
	*static_cast<Id*>(to) = Id(*read);
	return true;
}

// Reads a list of exactly `count` numbers, such as [3, 4.5].
template <std::size_t count>
static bool read_numbers(double (&to)[count], const Value& value, FieldReader& reader, const char* wanted) {
	auto list = value.as_list();
	if (!list || list->size() != count) return wrong_kind(value, reader, wanted);
	for (std::size_t i = 0; i < count; i++) {
		auto number = (*list)[i].as_real();
		// Reports the element and not the list: [3, "a"] gives "expected a number, found a text".
		if (!number) return wrong_kind((*list)[i], reader, "a number");
		to[i] = *number;
	}
	return true;
}

bool read_vec2(void* to, const Value& value, FieldReader& reader) {
	double n[2];
	if (!read_numbers(n, value, reader, "two numbers [x, y]")) return false;
	*static_cast<Vec2*>(to) = {n[0], n[1]};
	return true;
}

bool read_rect(void* to, const Value& value, FieldReader& reader) {
	double n[4];
	if (!read_numbers(n, value, reader, "four numbers [x, y, width, height]")) return false;
	*static_cast<Rect*>(to) = {{n[0], n[1]}, {n[2], n[3]}};
	return true;
}

bool read_color(void* to, const Value& value, FieldReader& reader) {
	if (auto text = value.as_text()) {
		if (auto color = Color::parse(*text)) return *static_cast<Color*>(to) = *color, true;
		return wrong_kind(value, reader, "a colour such as \"#rrggbb\"");
	}
	// A tint above 1 does not fit into "#rrggbb" and is written as numbers.
	double n[4];
	if (!read_numbers(n, value, reader, "a colour such as \"#rrggbb\" or [r, g, b, a]")) return false;
	*static_cast<Color*>(to) = {float(n[0]), float(n[1]), float(n[2]), float(n[3])};
	return true;
}

// Tells a wrong kind from a wrong size: for a std::uint8_t field, 300 is a whole number but lies
// above 255 and gets the second message.
std::optional<std::int64_t> read_int(const Value& value, FieldReader& reader, std::int64_t minimum,
                                     std::int64_t maximum) {
	auto read = value.as_int();
	if (!read) return wrong_kind(value, reader, "a whole number"), std::nullopt;
	if (*read >= minimum && *read <= maximum) return read;
	reader.error("the number " + std::to_string(*read) + " is too large or too small here");
	return {};
}

std::optional<double> read_real(const Value& value, FieldReader& reader) {
	auto read = value.as_real();
	if (!read) wrong_kind(value, reader, "a number");
	return read;
}

std::optional<std::int64_t> read_enum(const Value& value, FieldReader& reader, std::span<const EnumName> names) {
	auto text = value.as_text();
	if (text)
		for (auto& name : names)
			if (name.name.text() == *text) return name.value;
	// The message lists the valid names, such as "x" is none of: a, b. A value that is not a text
	// is described by its kind instead.
	std::string known;
	for (auto& name : names) known += (known.empty() ? "" : ", ") + name.name.str();
	reader.error((text ? "\"" + *text + "\"" : std::string(kind_name(value))) + " is none of: " + known);
	return {};
}

// A struct of reals, such as the widths of four sides, may be written as a list of its numbers, or as one number for
// all of them.
static bool read_row(void* to, const Value& value, FieldReader& reader, const ClassInfo& info) {
	auto& fields = info.fields();
	auto list = value.as_list();
	// With four real fields, 5 sets all four and [1, 2, 3, 4] sets them in the order of the table,
	// inherited ones first. [1, 2] is refused, as is any struct with a field that is not a real.
	bool fits = list ? list->size() == fields.size() : value.is_number();
	for (auto& field : fields) fits &= field.type->kind == FieldType::Kind::Real;
	if (!fits) return wrong_kind(value, reader, ("the fields of " + info.name.str()).c_str());
	for (std::size_t i = 0; i < fields.size(); i++)
		if (!fields[i].read(to, list ? (*list)[i] : value, reader)) return false;
	return true;
}

// Fields that the data does not name stay untouched. After a bad or unknown key the loop goes on,
// so that the remaining entries are read and their errors reported too.
bool read_struct(void* to, const Value& value, FieldReader& reader, const ClassInfo& info) {
	if (value.as_list() || value.is_number()) return read_row(to, value, reader, info);
	auto dict = value.as_dict();
	if (!dict) return wrong_kind(value, reader, ("the fields of " + info.name.str()).c_str());
	bool good = true;
	for (auto& [key, entry] : *dict) {
		// Skip these two keys: `类` was used to create the object, and the data compiler has already resolved `基于`.
		if (key == data_format::key::type || key == data_format::key::base) continue;
		reader.enter(key);
		if (auto field = info.field(Id(key)))
			good &= field->read(to, entry, reader);
		else {
			reader.error(info.name.str() + " has no field \"" + key + "\"");
			good = false;
		}
		reader.leave();
	}
	return good;
}

Resource* read_resource(const Value& value, FieldReader& reader, const ClassInfo& expected) {
	if (!value.as_text() && !value.as_dict())
		return wrong_kind(value, reader, ("a path to a " + expected.name.str()).c_str()), nullptr;
	return reader.resource(value, expected);
}

Value write_struct(const void* from, const ClassInfo& info) {
	Value::Dict dict;
	for (auto& field : info.fields()) dict.set(field.name.text(), field.write(from));
	return Value(std::move(dict));
}

Value write_enum(std::int64_t value, std::span<const EnumName> names) {
	auto found = std::ranges::find(names, value, &EnumName::value);
	return found == names.end() ? Value(value) : Value(found->name);
}

// A resource with a path is written as that path. One without a path is written out in full,
// together with its class name, since its fields alone would not tell which class to create.
Value write_resource(const Resource* resource) {
	if (!resource) return {};
	if (!resource->path().empty()) return Value(resource->path());
	Value written = write_struct(resource, resource->class_info());
	written.as_dict()->set(data_format::key::type, resource->class_info().name);
	return written;
}

Value write_vec2(const Vec2& v) { return Value(Value::List{v.x, v.y}); }
Value write_rect(const Rect& r) { return Value(Value::List{r.position.x, r.position.y, r.size.x, r.size.y}); }
// Writes "#rrggbb" if that is exact, else the four numbers.
Value write_color(const Color& c) {
	// Reading the text back shows whether it is exact. A channel of 0.5 would be 127.5 of 255,
	// which two hexadecimal digits cannot hold, so such a colour becomes a list.
	auto text = c.text();
	return Color::parse(text) == c ? Value(text) : Value(Value::List{c.r, c.g, c.b, c.a});
}
}
