/*
 * Searches JSON texts for a single string member and logs texts that couldn't be read.
 */
#include "framework/saving/JsonDocDataStorageUtils.h"

#include <nlohmann/json.hpp>

#include "framework/core/text/Debug.h"
#include "framework/core/text/ExceptionExtensions.h"

namespace Orvo::Saving {

static const Engine::Json* FindText(const Engine::Json& tree, std::string_view name) {
    if (!tree.is_structured()) return nullptr;
    // Searches depth-first: for "id", {"a":{"id":"x"},"id":"y"} gives "x". A member with the right
    // name that isn't a string is searched inside instead.
    for (auto member = tree.begin(); member != tree.end(); ++member) {
        if (tree.is_object() && member.key() == name && member->is_string()) return &*member;
        if (const Engine::Json* found = FindText(*member, name)) return found;
    }
    return nullptr;
}

std::optional<std::string> JsonDocDataStorageUtils::PreloadStringValue(std::string_view data, std::string_view memberName) {
    Engine::JsonDocument document(data);
    const Engine::Json* found = FindText(document.Root(), memberName);
    return found ? std::optional(found->get<std::string>()) : std::nullopt;
}

void JsonDocDataStorageUtils::ReportFailure(std::string_view data) {
    // Must be called from a catch block, because the message is taken from the exception being
    // handled.
    Debug::LogError(fmt::format("[JsonDocDataStorageUtils] Deserialization failed. Error:{}\nFor data:\n{}",
                                Core::ExceptionExtensions::MessagesWithInner(std::current_exception()), data));
}

}  // namespace Orvo::Saving
