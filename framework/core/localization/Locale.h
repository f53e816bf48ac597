#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/callbacks/Signal.h"

namespace Orvo::Localization {

// The selected language and the texts in all languages. Each language is one file in content/texts, named by its code. It contains tables of entries.
namespace Locale {

inline constexpr std::string_view SourceLanguage = "en";  // the language in which all texts are written first

const std::string& Selected();  // the code of the selected language, such as "en" or "pt-BR"
void Select(std::string code);
std::vector<std::string> Available();
Engine::Signal<>& Changed();

// Returns the text without filling its placeholders. Falls back to English if the selected language lacks it. Returns null if there is
// no such entry.
const std::string* Find(std::string_view table, std::string_view entry);
// Returns the text in the language with this code, without filling its placeholders. Returns null if that language lacks the text.
const std::string* FindIn(const std::string& code, std::string_view table, std::string_view entry);
// Loads the texts of a language, which otherwise happens at the first lookup.
void Preload(const std::string& code);

// Return the language's name in that language and in English.
std::string GetNativeName(const std::string& code);
std::string GetEnglishName(const std::string& code);

}  // namespace Locale

}  // namespace Orvo::Localization
