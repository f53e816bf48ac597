#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/callbacks/Signal.h"

namespace Orvo::Localization {

// The language that the player reads, and the texts in it. Each language is one file of content/texts, named by its code,
// with tables of entries.
class Locale {
public:
    static constexpr std::string_view SourceLanguage = "en";  // in which all texts are written first

    static const std::string& Selected();  // such as "en" or "pt-BR"
    static void Select(std::string code);
    static std::vector<std::string> Available();
    static Engine::Signal<>& Changed();

    // The text as it stands in the file, in English where the selected language lacks it; none when there is no such entry.
    static const std::string* Find(std::string_view table, std::string_view entry);
    // In one language only.
    static const std::string* FindIn(const std::string& code, std::string_view table, std::string_view entry);
    // Reads its texts, which otherwise happens when the first of them is wanted.
    static void Preload(const std::string& code);

    // The language's name in itself and in English.
    static std::string GetNativeName(const std::string& code);
    static std::string GetEnglishName(const std::string& code);
};

}  // namespace Orvo::Localization
