#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <regex>

#include "engine/types/DidYouMean.h"
#include "framework/core/localization/Locale.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;
namespace Locale = Orvo::Localization::Locale;

static std::vector<std::string> NamesIn(const Json& data) {
    std::vector<std::string> names;
    for (const auto& [name, value] : data.items()) names.push_back(name);
    return names;
}

// Returns the parameters, tags and numbers in a text, such as "{VALUE}", "<b>" and "30".
static std::multiset<std::string> ValuesIn(const Json& data) {
    static const std::regex value(R"(\{\w+\}|</?[a-z#][^>]*>|\d+)");
    const std::string text = TextOf(data);
    return {std::sregex_token_iterator(text.begin(), text.end(), value), {}};
}

// Finds texts that one language lacks. Players would read them in English.
static void FindUntranslated(const CheckedContent& content, const std::string& texts, const std::string& table, const Json& originals,
                             ReportMistakeIn report) {
    const Json translated = Member(content.File(texts), table.c_str());
    for (const auto& [entry, original] : originals.items()) {
        if (!translated.contains(entry)) report(texts, fmt::format("This text isn't translated: {}.", original.dump()), table + "." + entry);
    }
}

void FindWrongTranslations(const CheckedContent& content, ReportMistakeIn report) {
    const std::string source = fmt::format("texts/{}", Locale::SourceLanguage);
    for (const std::string& code : Locale::Available()) {
        auto texts = content.files.find("texts/" + code);
        if (texts == content.files.end() || !content.files.contains(source)) continue;
        for (const auto& [table, originals] : content.File(source).items()) FindUntranslated(content, texts->first, table, originals, report);
        for (const auto& [table, entries] : texts->second.items()) {
            const Json originals = Member(content.File(source), table.c_str());
            for (const auto& [entry, text] : entries.items()) {
                const Json original = Member(originals, entry.c_str());
                if (!text.is_string()) {
                    report(texts->first, fmt::format("{} isn't a text. Put it in quotes.", text.dump()), table + "." + entry);
                } else if (text == "") {
                    report(texts->first, "The text is empty. Add a translation.", table + "." + entry);
                } else if (original.is_null()) {
                    report(texts->first,
                           fmt::format("There is no text '{}/{}' in {}.json.{}", table, entry, source, DidYouMean(entry, NamesIn(originals))), table);
                } else if (ValuesIn(text) != ValuesIn(original)) {
                    report(texts->first,
                           fmt::format("The text must contain the same parameters, tags and numbers as in {}: {}", source, original.dump()),
                           table + "." + entry);
                }
            }
        }
    }
}

}  // namespace App
