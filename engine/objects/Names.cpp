/*
 * Turns the names in std::type_info into readable ones. ReadableName demangles a name, and
 * ShortName cuts that result down: one pass drops namespaces and spaces, and a second drops
 * default template arguments.
 */
#include "engine/objects/Names.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace Engine {

std::string ReadableName(const std::type_info& type) {
    int status = 0;
    // The demangled buffer comes from malloc, hence std::free. If demangling fails, the raw name
    // is used.
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    std::string readable = status == 0 ? name.get() : type.name();
    constexpr std::string_view unnamed = "(anonymous namespace)::";
    for (std::size_t at; (at = readable.find(unnamed)) != std::string::npos;) readable.erase(at, unnamed.size());
    return readable;
}

// Removes the default template arguments of containers from a type's name.
static void DropDefaults(std::string& name) {
    for (std::string_view part : {",char_traits<", ",allocator<", ",less<", ",hash<", ",equal_to<"}) {
        for (std::size_t start; (start = name.find(part)) != std::string::npos;) {
            // Scans to the bracket that closes the argument: in "vector<int,allocator<int>>" it
            // removes ",allocator<int>" and leaves "vector<int>".
            std::size_t end = start + part.size();
            for (int depth = 1; depth > 0 && end < name.size(); ++end) depth += (name[end] == '<') - (name[end] == '>');
            name.erase(start, end - start);
        }
    }
    // Only matches once the loop above has removed the other arguments.
    constexpr std::string_view text = "basic_string<char>";
    for (std::size_t at; (at = name.find(text)) != std::string::npos;) name.replace(at, text.size(), "string");
}

std::string ShortName(const std::type_info& type) {
    const std::string full = ReadableName(type);
    std::string result;
    std::vector<std::size_t> wordStarts{0};  // the start of the current word, and those of the words around its brackets
    for (std::size_t i = 0; i < full.size(); ++i) {
        if (full.compare(i, 2, "::") == 0) {
            // Drops the qualifier written since the word began. A closing bracket has already
            // ended its inner word, so "Outer<int>::Inner" becomes "Inner".
            result.resize(wordStarts.back());
            ++i;
            continue;
        }
        if (full[i] == '>' || full[i] == ')') wordStarts.pop_back();
        bool separatesWords = full[i] != ' ' || (result.back() != ',' && full[i + 1] != '>');
        if (separatesWords) result += full[i];
        if (full[i] == '<' || full[i] == '(') wordStarts.push_back(result.size());
        if (full[i] == ',' || full[i] == ' ') wordStarts.back() = result.size();
    }
    DropDefaults(result);
    return result;
}

}  // namespace Engine
