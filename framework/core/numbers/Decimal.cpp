/*
 * Converts between doubles, text, JSON and a 64-bit count of millionths, and rounds that count
 * with integers alone. Parse and ToString handle the sign apart from the digits, because a whole
 * part of zero can't carry it, as in -0.5. JSON strings pass through the same two methods, and
 * other JSON values are read as numbers through FromDouble.
 */
#include "framework/core/numbers/Decimal.h"

#include <charconv>

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Orvo::DataStructures {

static constexpr int MaxDecimals = 6;
// The subtracted one leaves room for the fraction: MaxWhole * One plus 999999 millionths still
// fits into 64 bits.
static constexpr std::int64_t MaxWhole = INT64_MAX / Decimal::One - 1;

Decimal Decimal::FromDouble(double value) {
    if (!(std::abs(value) < static_cast<double>(MaxWhole))) return {};
    return FromMillionths(std::llround(value * One));
}

Decimal Decimal::Parse(std::string_view text) {
    auto fail = [text] { throw std::invalid_argument(fmt::format("'{}' isn't a decimal number", text)); };
    std::string_view digits = text;
    bool isNegative = digits.starts_with('-');
    if (isNegative) digits.remove_prefix(1);
    std::size_t point = std::min(digits.find('.'), digits.size());
    std::string_view whole = digits.substr(0, point), fraction = digits.substr(std::min(point + 1, digits.size()));
    auto isDigits = [](std::string_view part) { return std::all_of(part.begin(), part.end(), [](char c) { return c >= '0' && c <= '9'; }); };
    if (whole.empty() || !isDigits(whole) || !isDigits(fraction)) fail();

    std::int64_t units = 0;
    if (std::from_chars(whole.data(), whole.data() + whole.size(), units).ec != std::errc() || units > MaxWhole) fail();
    std::int64_t millionths = units * One;
    // worth is the value of a digit in millionths: in 1.25, the 2 adds 200000 and the 5 adds
    // 50000.
    for (std::int64_t index = 0, worth = One / 10; index < std::ssize(fraction) && worth > 0; ++index, worth /= 10) {
        millionths += (fraction[static_cast<std::size_t>(index)] - '0') * worth;
    }
    return FromMillionths(isNegative ? -millionths : millionths);
}

std::string Decimal::ToString(int decimals) const {
    std::int64_t size = std::abs(_millionths);
    // Padding keeps zeros after the point: 50000 millionths give "050000", which the loop shortens
    // to 0.05, or to 0.050 for three decimals.
    std::string fraction = fmt::format("{:06}", size % One);
    while (std::ssize(fraction) > std::clamp(decimals, 0, MaxDecimals) && fraction.back() == '0') fraction.pop_back();
    return fmt::format("{}{}{}{}", _millionths < 0 ? "-" : "", size / One, fraction.empty() ? "" : ".", fraction);
}

Decimal Decimal::Round(int decimals) const {
    std::int64_t step = One;
    for (int i = 0; i < std::min(decimals, MaxDecimals); ++i) step /= 10;
    std::int64_t steps = _millionths / step, rest = std::abs(_millionths % step);
    // 3.5 has 3 steps and a rest of exactly half a step, so the odd 3 becomes 4. Likewise, -3.5
    // becomes -4.
    if (rest * 2 > step || (rest * 2 == step && steps % 2 != 0)) steps += _millionths < 0 ? -1 : 1;
    return FromMillionths(steps * step);
}

void WriteJson(Engine::JsonWriter& writer, const Decimal& value) { writer.Text(value.ToString()); }

void ReadJson(const Engine::JsonReader& reader, Decimal& value) {
    if (!reader.Value().is_string()) {
        value = Decimal::FromDouble(reader.Number());
        return;
    }
    try {
        value = Decimal::Parse(reader.Text());
    } catch (const std::invalid_argument& error) {
        reader.Fail(error.what());
    }
}

}  // namespace Orvo::DataStructures
