/*
 * Builds JSON text in one growing string. Values come in through Write or WriteObject, which try a
 * converter first and otherwise let the kind write itself with the token methods. Every token
 * passes Separate, which derives commas and line breaks from three shared fields: _afterKey,
 * _isFirst and _depth. Callers must therefore pair each Begin with its End and follow each key
 * with exactly one value.
 */
#include "engine/json/JsonWriter.h"

#include <fmt/format.h>
#include <unicode/utf8.h>

#include <bit>
#include <charconv>
#include <cstring>

#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"

namespace Engine {

JsonWriter::JsonWriter(const JsonSerializer& serializer, JsonLayout layout)
    : _serializer(serializer), _converters(serializer.settings.converters), _indented(layout == JsonLayout::Indented) {
    _text.reserve(256);
}

DataForm JsonWriter::Form() const { return _serializer.settings.form; }

void JsonWriter::BreakLine() {
    if (!_indented) return;
    _text += '\n';
    _text.append(2 * _depth, ' ');
}

// For {"a":1,"b":2}, the key a finds _isFirst set and gets no comma, the 1 only uses up _afterKey,
// and the key b gets the comma. At depth 0 there is no line break, so the text doesn't start with
// an empty line.
void JsonWriter::Separate() {
    if (std::exchange(_afterKey, false)) return;
    if (!_isFirst) _text += ',';
    if (_depth > 0) BreakLine();
    _isFirst = false;
}

void JsonWriter::Raw(std::string_view token) {
    Separate();
    _text += token;
}

void JsonWriter::Integer(std::int64_t value) {
    char digits[24];
    Raw({digits, std::to_chars(digits, std::end(digits), value).ptr});
}

void JsonWriter::Unsigned(std::uint64_t value) {
    char digits[24];
    Raw({digits, std::to_chars(digits, std::end(digits), value).ptr});
}

template <class T>
void JsonWriter::WriteShortest(T value) {
    // JSON has no numbers for these values, so they are written as text.
    if (std::isnan(value)) return Text("NaN");
    if (std::isinf(value)) return Text(value > 0 ? "Infinity" : "-Infinity");
    char digits[40];
    T size = std::abs(value);
    // The fixed format is limited to this range so that very large or small numbers don't become
    // long rows of zeros and the result fits into digits.
    bool withoutExponent = size == 0 || (size >= T(1e-5) && size < T(1e15));
    char* end = std::to_chars(digits, std::end(digits), value, withoutExponent ? std::chars_format::fixed : std::chars_format::scientific).ptr;
    std::string_view number(digits, end);
    Raw(number);
    // 3 gives "3" and becomes 3.0, but 1e15 gives "1e+15", which already has an exponent and must
    // not be extended.
    if (number.find_first_of(".e") == std::string_view::npos) _text += ".0";
}

void JsonWriter::Number(float value) { WriteShortest(value); }
void JsonWriter::Number(double value) { WriteShortest(value); }

void JsonWriter::Text(std::string_view value) {
    Separate();
    if (_isKey) {
        // The text of a key stays bare here, because WriteKey passes the finished key to Key,
        // which quotes and escapes it once.
        _text += value;
    } else {
        Quote(value);
    }
}

static bool IsUtf8(std::string_view text) {
    UChar32 character = 0;
    // U8_NEXT moves at forward itself and sets character to a negative number at an invalid
    // sequence, which ends the loop.
    for (std::size_t at = 0; at < text.size() && character >= 0;) U8_NEXT(text.data(), at, text.size(), character);
    return character >= 0;
}

constexpr std::uint64_t EachByte = 0x0101010101010101, HighestBits = EachByte * 0x80;

// Returns how many of the eight characters in chunk come before the first one that must be escaped: a quotation mark, a backslash or a control
// character.
static std::size_t CountPlain(std::uint64_t chunk) {
    static_assert(std::endian::native == std::endian::little);
    // Subtracting a number sets the highest bit of each character that is lower. The XOR exchanges '"' and ' ', so that one comparison finds both
    // quotation marks and control characters.
    std::uint64_t low = (chunk ^ EachByte * ('"' ^ ' ')) - EachByte * '!', backslashes = (chunk ^ EachByte * '\\') - EachByte;
    // The first character is in the lowest byte, so the lowest marked bit belongs to the first
    // hit: in ab"cdefg that is bit 23, and 23 / 8 gives 2. Without a hit, countr_zero gives 64,
    // thus 8. ~chunk removes bytes above 127, whose highest bit is set anyway. A borrow can spoil
    // only bytes after a hit, which don't matter.
    return static_cast<std::size_t>(std::countr_zero((low | backslashes) & ~chunk & HighestBits)) / 8;
}

void JsonWriter::Quote(std::string_view value) {
    const std::size_t start = _text.size();
    // Copies eight characters at a time, because saves contain long texts with many quotation marks. Adding single characters takes much longer.
    std::array<char, 256> block;
    std::size_t filled = 0;
    auto flush = [&] { _text.append(block.data(), std::exchange(filled, 0)); };
    block[filled++] = '"';
    std::uint64_t usedBits = 0;  // the bits that are set in any character
    for (std::string_view rest = value; !rest.empty();) {
        std::uint64_t chunk = 0;
        // A last piece of fewer than eight characters is padded with zeros. CountPlain stops at
        // them as control characters, so the padding is never counted as text.
        const std::size_t size = std::min(rest.size(), sizeof(chunk));
        if (size == sizeof(chunk)) std::memcpy(&chunk, rest.data(), sizeof(chunk));  // a known size needs a single instruction
        else std::memcpy(&chunk, rest.data(), size);
        usedBits |= chunk;
        // Leaves room for the eight bytes, an escape of two characters and the closing quotation
        // mark. All eight bytes are copied each time, but filled advances only over the plain
        // ones, so the next write covers the rest.
        if (filled + sizeof(chunk) + 3 > block.size()) flush();
        std::memcpy(&block[filled], &chunk, sizeof(chunk));
        const std::size_t plainCount = std::min(CountPlain(chunk), size);
        filled += plainCount;
        rest.remove_prefix(plainCount);
        if (plainCount == size) continue;
        if (static_cast<unsigned char>(rest.front()) < ' ') {
            // Escape appends to _text directly, so the characters waiting in the block must go
            // there first to keep the order.
            flush();
            Escape(rest.front());
        } else {
            block[filled++] = '\\';
            block[filled++] = rest.front();
        }
        rest.remove_prefix(1);
    }
    block[filled++] = '"';
    flush();
    // Text of pure ASCII leaves all the highest bits unset and skips the slower check.
    if (!(usedBits & HighestBits) || IsUtf8(value)) return;
    // Replaces invalid characters of strings that aren't UTF-8, so that the file stays readable.
    _text.resize(start);
    _text += Json(value).dump(-1, ' ', false, Json::error_handler_t::replace);
}

void JsonWriter::Escape(char c) {
    constexpr std::string_view characters = "\b\f\n\r\t", letters = "bfnrt";
    std::size_t index = characters.find(c);
    if (index == std::string_view::npos) return static_cast<void>(fmt::format_to(std::back_inserter(_text), "\\u{:04x}", c));
    _text += '\\';
    _text += letters[index];
}

void JsonWriter::Open(char bracket) {
    Separate();
    _text += bracket;
    // Objects that hold each other in a circle would otherwise recurse until the stack overflows.
    if (++_depth > JsonMaxDepth) throw JsonError("Too many objects in each other; does one hold itself?");
    _isFirst = true;
}

void JsonWriter::Close(char bracket) {
    // The depth drops before the line break, so the bracket lines up with the line that opened it.
    // An empty object or list stays on one line as {} or []. Clearing _isFirst makes the next
    // sibling get a comma.
    --_depth;
    if (!std::exchange(_isFirst, false)) BreakLine();
    _text += bracket;
}

void JsonWriter::BeginObject() { Open('{'); }
void JsonWriter::EndObject() { Close('}'); }
void JsonWriter::BeginArray() { Open('['); }
void JsonWriter::EndArray() { Close(']'); }

void JsonWriter::Key(std::string_view name) {
    Separate();
    Quote(name);
    _text += _indented ? ": " : ":";
    _afterKey = true;
}

void JsonWriter::QuotedKey(std::string_view quotedNameAndColon) {
    Separate();
    _text += quotedNameAndColon;
    if (_indented) _text += ' ';
    _afterKey = true;
}

bool JsonWriter::TryConvert(const ValueKind& kind, const void* value, JsonConverter* preferred) {
    // A preferred converter replaces the search in the table. If it can't write, the usual format
    // is used and no other converter is tried.
    JsonConverter* converter = preferred ? preferred : _converters.Find(kind, kind.ClassIn(value));
    if (!converter || !converter->CanWrite()) return false;
    converter->Write(*this, kind, value);
    return true;
}

void JsonWriter::Write(const ValueKind& kind, const void* value, JsonConverter* preferred) {
    // Null is handled before converters, so they aren't called for it on this path.
    if (kind.IsNone(value)) return Null();
    if (!TryConvert(kind, value, preferred)) kind.Write(*this, value);
}

void JsonWriter::WriteObject(const Type& type, const void* object, const ClassInfo* declared) {
    if (!TryConvert(type, object, nullptr)) type.WriteMembers(*this, object, declared && type.Class() != *declared);
}

void JsonWriter::WriteKey(const ValueKind& kind, const void* value) {
    // Writes the key with this writer, because another one would need its own table of converters.
    auto state = std::tie(_text, _indented, _isKey, _afterKey, _isFirst, _depth);
    // state holds references to the six fields, so assigning to it changes the writer itself. The
    // inner write starts with an empty text at depth 0 and adds no comma or indentation. An
    // integer key 5 yields the text 5, which Key then writes as "5":. The fields must be restored
    // before Key is called, and also after an exception, or the outer text would be lost.
    std::tuple outer(std::move(_text), _indented, _isKey, _afterKey, _isFirst, _depth);
    state = std::tuple(std::string(), false, true, false, true, 0);
    std::string key;
    try {
        Write(kind, value);
        key = std::move(_text);
    } catch (...) {
        state = std::move(outer);
        throw;
    }
    state = std::move(outer);
    Key(key);
}

void JsonWriter::WriteTree(const Json& value) {
    switch (value.type()) {
        case Json::value_t::object:
            BeginObject();
            for (const auto& [name, member] : value.get_ref<const Json::object_t&>()) {
                Key(name);
                WriteTree(member);
            }
            return EndObject();
        case Json::value_t::array:
            BeginArray();
            for (const Json& item : value) WriteTree(item);
            return EndArray();
        case Json::value_t::string: return Text(value.get_ref<const std::string&>());
        // Goes through Number so that fractions look the same as those of ordinary members.
        case Json::value_t::number_float: return Number(value.get<double>());
        default: return Raw(value.dump());
    }
}

}  // namespace Engine
