/*
 * Turns type names of the C++ ABI into readable ones. ShortName builds on ReadableName and drops
 * the namespaces and enclosing classes.
 */
#include "engine/Names.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace Engine {

std::string ReadableName(const std::type_info& type) {
    int status = 0;
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    return status == 0 ? name.get() : type.name();
}

std::string ShortName(const std::type_info& type) {
    std::string full = ReadableName(type);
    constexpr std::string_view unnamed = "(anonymous namespace)::";
    // Goes first, because its space would count as the start of a word below.
    for (std::size_t at; (at = full.find(unnamed)) != std::string::npos;) full.erase(at, unnamed.size());

    std::string result;
    std::size_t wordStart = 0;
    for (std::size_t i = 0; i < full.size(); ++i) {
        if (full.compare(i, 2, "::") == 0) {
            // Drops the qualifier just copied: Engine::Promise<Engine::Rect> becomes
            // Promise<Rect>.
            result.resize(wordStart);
            ++i;
            continue;
        }
        result += full[i];
        if (full[i] == '<' || full[i] == ',' || full[i] == ' ') wordStart = result.size();
    }
    return result;
}

}  // namespace Engine
