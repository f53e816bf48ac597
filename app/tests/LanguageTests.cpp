#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "engine/content/Content.h"
#include "framework/core/localization/Locale.h"

namespace {

using Orvo::Localization::Locale;

std::multiset<std::string> ValuesIn(const std::string& text) {
    static const std::regex value(R"(\{\w+\})");
    return {std::sregex_token_iterator(text.begin(), text.end(), value), {}};
}

// A translation may be late, but what it says must be true of the text that it stands for.
TEST(Texts, ShowTheSameValuesInEachLanguage) {
    Engine::Content::SetRoot("content");
    for (const std::string& code : Locale::Available()) {
        Engine::Json translation = Engine::Content::Read("texts/" + code);
        for (const auto& [table, entries] : translation.items()) {
            for (const auto& [entry, text] : entries.items()) {
                const std::string* original = Locale::FindIn("en", table, entry);
                ASSERT_TRUE(original) << code << ": " << table << "/" << entry << " is gone";
                EXPECT_EQ(ValuesIn(text.get<std::string>()), ValuesIn(*original)) << code << ": " << table << "/" << entry;
            }
        }
    }
}

}  // namespace
