/*
 * Turns JSON text into a tree of Json values. The library's SAX parser reports each token to a
 * TreeBuilder, which gathers the values on a flat stack and stops the parser by setting its error
 * and returning false. ParseJson throws that error, while JsonDocument stores it next to the part
 * of the tree that was read. TakeRoot moves the root out, so it is called once, after parsing.
 */
#include "engine/json/Json.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/json/ParseJson.h"

namespace Engine {

JsonError::JsonError(std::string_view message, std::string path)
    : std::runtime_error(path.empty() ? std::string(message) : fmt::format("{} Path '{}'.", message, path)), _path(std::move(path)) {}

namespace {

// Builds a JSON tree. The values of all open objects and lists are kept on one stack, and moved into their parent when it is closed.
class TreeBuilder : public nlohmann::json_sax<Json> {
public:
    std::string error;

    // After an error some containers are still open. Closing them from the inside out saves what
    // was read: the text {"a":[1, gives an object whose list holds 1. A text without a value gives
    // null.
    Json TakeRoot() {
        while (!_open.empty()) Close();
        return _values.empty() ? Json() : std::move(_values.front().second);
    }

    bool null() override { return Add(nullptr); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(number_integer_t value) override { return Add(value); }
    bool number_unsigned(number_unsigned_t value) override { return Add(value); }
    bool number_float(number_float_t value, const string_t&) override { return Add(value); }
    bool string(string_t& value) override { return Add(std::move(value)); }
    bool binary(binary_t& value) override { return Add(std::move(value)); }
    bool key(string_t& name) override {
        _key = std::move(name);
        return true;
    }
    bool start_object(std::size_t) override { return Open(Json::value_t::object); }
    bool start_array(std::size_t) override { return Open(Json::value_t::array); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }

    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& exception) override {
        std::string_view message = exception.what();  // "[json.exception…] parse error at line 3, column 7: …"
        error = message.substr(message.find(' ') + 1);
        return false;
    }

private:
    struct Container {
        Json::value_t kind;
        std::size_t start;
    };

    bool Add(Json value) {
        // Leaves _key empty, so the list elements that follow don't get a member's name.
        _values.emplace_back(std::exchange(_key, {}), std::move(value));
        return true;
    }

    bool Open(Json::value_t kind) {
        if (_open.size() == JsonMaxDepth) {
            error = fmt::format("More than {} levels of objects and lists in each other", JsonMaxDepth);
            return false;
        }
        // The empty container is added before its start is taken, so it lies at start - 1, where
        // Close looks for it.
        Add(kind);
        _open.push_back({kind, _values.size()});
        return true;
    }

    bool Close() {
        auto [kind, start] = _open.back();
        _open.pop_back();
        // When the list in {"a":[1,2]} closes, the stack holds the object, the list, 1 and 2. The
        // start is 2, so the list at index 1 takes the values at 2 and 3, and the resize leaves
        // two values.
        Json& container = _values[start - 1].second;
        if (kind == Json::value_t::object) {
            auto& members = container.get_ref<Json::object_t&>();
            members.reserve(_values.size() - start);
            for (std::size_t i = start; i < _values.size(); ++i) {
                // Unlike emplace, emplace_back doesn't search the object for an equal name, so a
                // repeated name is stored twice.
                members.emplace_back(std::move(_values[i].first), std::move(_values[i].second));
            }
        } else {
            auto& items = container.get_ref<Json::array_t&>();
            items.reserve(_values.size() - start);
            for (std::size_t i = start; i < _values.size(); ++i) items.push_back(std::move(_values[i].second));
        }
        _values.resize(start);
        return true;
    }

    std::string _key;
    std::vector<std::pair<std::string, Json>> _values;
    std::vector<Container> _open;
};

}  // namespace

// If isStrict is false, the parser stops after the first complete value and ignores what follows.
// The result of sax_parse isn't needed, because a handler sets error before it returns false.
static void Parse(std::string_view text, TreeBuilder& builder, bool isStrict) {
    constexpr bool ignoreComments = true;
    Json::sax_parse(text, &builder, nlohmann::detail::input_format_t::json, isStrict, ignoreComments);
}

Json ParseJson(std::string_view text) {
    TreeBuilder builder;
    Parse(text, builder, true);
    if (!builder.error.empty()) throw JsonError(builder.error);
    return builder.TakeRoot();
}

JsonDocument::JsonDocument(std::string_view text) {
    TreeBuilder builder;
    Parse(text, builder, false);
    _error = std::move(builder.error);
    _root = std::make_unique<Json>(builder.TakeRoot());
}

// Defined here because deleting the root needs the complete Json type, which the header only
// declares.
JsonDocument::~JsonDocument() = default;

std::string_view TokenName(const Json& value) {
    switch (value.type()) {
        case Json::value_t::object: return "StartObject";
        case Json::value_t::array: return "StartArray";
        case Json::value_t::string: return "String";
        case Json::value_t::boolean: return "Boolean";
        case Json::value_t::number_integer:
        case Json::value_t::number_unsigned: return "Integer";
        case Json::value_t::number_float: return "Float";
        case Json::value_t::binary: return "Bytes";
        case Json::value_t::null: return "Null";
        default: return "Undefined";
    }
}

}  // namespace Engine
