#include "engine/core/math.h"
#include "engine/system/text.h"

std::optional<Color> Color::parse(std::string_view text) {
	if (text.starts_with('#')) text.remove_prefix(1);
	if (text.size() != 3 && text.size() != 6 && text.size() != 8) return {};
	unsigned digits[8];
	for (std::size_t i = 0; i < text.size(); i++) {
		char c = text[i];
		if (c >= '0' && c <= '9')
			digits[i] = unsigned(c - '0');
		else if (c >= 'a' && c <= 'f')
			digits[i] = unsigned(c - 'a' + 10);
		else if (c >= 'A' && c <= 'F')
			digits[i] = unsigned(c - 'A' + 10);
		else
			return {};
	}
	auto two = [&](int i) { return float(digits[i] * 16 + digits[i + 1]) / 255; };
	if (text.size() == 3) return Color{float(digits[0]) / 15, float(digits[1]) / 15, float(digits[2]) / 15, 1};
	return Color{two(0), two(2), two(4), text.size() == 8 ? two(6) : 1};
}

std::string Color::text() const {
	auto byte = [](float c) { return unsigned(std::lround(std::clamp(c, 0.f, 1.f) * 255)); };
	return formatted("#%02x%02x%02x", byte(r), byte(g), byte(b)) + (byte(a) == 255 ? "" : formatted("%02x", byte(a)));
}

std::int64_t round_to_int(double value) {
	if (std::isnan(value)) return 0;
	double r = std::round(value);
	if (r >= 9223372036854775808.0) return std::numeric_limits<std::int64_t>::max();
	if (r < -9223372036854775808.0) return std::numeric_limits<std::int64_t>::min();
	return std::int64_t(r);
}

bool approximately_equal(double a, double b) {
	if (a == b) return true;
	return std::abs(a - b) < std::max(0.00001, 0.00001 * std::abs(a));
}
