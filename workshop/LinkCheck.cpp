/*
 * Looks up links and asset names that data contain as text. The constructor gathers the handlers
 * of links and the valid values of their parameters, and the other methods only read them. A link
 * passes from FindDeadLinks to FindDeadLink, which splits it, and on to FindDeadPlace, which
 * compares a value with its list. Apart from "customData", nested objects aren't searched, so the
 * caller must pass each part itself.
 */
#include "workshop/LinkCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <regex>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/DataReader.h"
#include "engine/content/KnownNames.h"
#include "engine/types/DidYouMean.h"

namespace App {

using namespace Engine;

// Keeps a reference to the content, which must outlive this object. The lists are filled once, so
// later changes to the content don't reach them.
LinkCheck::LinkCheck(const CheckedContent& content) : _content(content) {
    for (const auto& [asset, id] : content.names) {
        auto* handler = AssetAs<Orvo::ControlExpressions::AControlExpressionsHandler>(asset);
        if (handler) _handlers.emplace(handler->ExpressionPrefix(), handler);
        if (TextOf(Member(content.File(id), "$type")) == "WindowDefinition") _places["window"].push_back(TextOf(Member(content.File(id), "ID")));
    }
    // These two lists exist even when empty, and then no value is valid. The others appear with
    // their first entry; until then, FindDeadPlace accepts any value for them.
    for (const char* kind : {"screen", "scene"}) _places[kind] = KnownNames::Of(kind, content.names);
    for (const auto& [id, data] : content.files) {
        const std::string name = TextOf(Member(data, "uniqueID"));
        // Actions and modules go by their "uniqueID", but sections by the end of their file's ID:
        // "data/shop/sections/gems" becomes "gems".
        if (id.starts_with("data/deeplinks/actions/")) _places["act"].push_back(name);
        else if (id.starts_with("data/shop/sections/")) _places["section"].push_back(id.substr(id.rfind('/') + 1));
        else if (TextOf(Member(data, "$type")) == "SeasonModuleID") _places["module"].push_back(name);
    }
}

void LinkCheck::FindDeadPlace(std::string_view key, const std::string& value, const std::string& path, ReportMistake report) const {
    // A key without a list passes silently, so "customData" and links may also contain other
    // parameters.
    auto places = _places.find(std::string(key));
    if (places != _places.end() && std::ranges::find(places->second, value) == places->second.end())
        report(fmt::format("There is no {} '{}'.{}", key, value, DidYouMean(value, places->second)), path);
}

// Checks expressions such as "OpenWindow*season": the first word must be known, and the window must exist.
void LinkCheck::FindDeadLinks(const Json& data, const std::string& path, ReportMistake report) const {
    // Needs a variable, because items() only refers to the object and doesn't keep it alive during
    // the loop.
    const Json reminder = Member(data, "customData");
    for (const auto& [key, value] : reminder.items()) FindDeadPlace(key, TextOf(value), Below(path, "customData." + key), report);
    // The list of scenes always exists, so without the test for null, a missing field would be
    // looked up like a name.
    if (const Json scene = Member(data, "firstScene"); !scene.is_null()) FindDeadPlace("scene", TextOf(scene), "firstScene", report);
    for (const char* field : {"controlExpression", "expression"}) FindDeadLink(TextOf(Member(data, field)), Below(path, field), report);
}

void LinkCheck::FindDeadLink(const std::string& link, const std::string& location, ReportMistake report) const {
    if (link.empty()) return;
    // "OpenWindow*season" gives "OpenWindow" and "season". Without a '*', std::min keeps the start
    // at the end of the link, so the target is empty; substr would throw beyond it.
    const std::string word = link.substr(0, link.find('*')), target = link.substr(std::min(word.size() + 1, link.size()));
    auto handler = _handlers.find(word);
    if (handler == _handlers.end()) {
        std::vector<std::string> words;
        for (const auto& [handlerName, _] : _handlers) words.push_back(handlerName);
        report(fmt::format("The link '{}' doesn't exist.{}", link, DidYouMean(word, words)), location);
    } else if (!handler->second->CanHandleExpressions(link)) {
        report(fmt::format("The link '{}' leads nowhere. Add its target, as in 'OpenWindow*season'.", link), location);
    } else if (word == "OpenWindow" || word == "OpenScreen") {
        FindDeadPlace(word == "OpenWindow" ? "window" : "screen", target, location, report);
    } else if (word == "FollowLink") {
        // "FollowLink*act=open&section=gems" gives the pairs act, open and section, gems. The
        // iterator refers to the expression, which therefore has to outlive the loop.
        static const std::regex part(R"((\w+)=([^&]*))");
        for (std::sregex_iterator match(link.begin(), link.end(), part), end; match != end; ++match)
            FindDeadPlace((*match)[1].str(), (*match)[2].str(), location, report);
    }
}

// Checks names of assets that are stored as text, and are only loaded when they are needed.
void LinkCheck::FindDeadNames(const Json& data, const std::string& path, ReportName report) const {
    // The whole text must match: "sounds/ui/click" is checked, but a sentence that contains it, or
    // "sounds" alone, isn't.
    static const std::regex asset("(animations|data|parts|scenes|sounds|sprites|templates)(/\\w+)+");
    for (const auto& [field, value] : data.items()) {
        const std::string name = TextOf(value), place = data.is_array() ? fmt::format("{}[{}]", path, field) : Below(path, field);
        // Exists comes last, because it may have to ask the disk, and few texts get past the
        // pattern.
        if (field.starts_with('$') || !std::regex_match(name, asset) || Exists(name)) continue;
        report(name, fmt::format("There is no asset '{}'.{}", name, DidYouMeanAsset(name)), place);
    }
}

bool LinkCheck::Exists(const std::string& name) const {
    // The name of a folder below the root is valid too.
    return _content.files.contains(name) || Assets::Exists(name) || std::filesystem::is_directory(Content::Root() / name);
}

}  // namespace App
