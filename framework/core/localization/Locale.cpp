/*
 * Finds texts by language, table and entry, and keeps the code of the selected language. A lookup
 * reads a language's file on first use, then serves it from memory, and Find turns to the source
 * language if the selected one lacks the entry. Selection, loaded texts and signal share one
 * state. Select stores the new code before it dispatches the signal, so listeners that look up a
 * text already get the new language.
 */
#include "framework/core/localization/Locale.h"

#include <unicode/locdspnm.h>
#include <unicode/unistr.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "framework/core/events/SafeSignal.h"

namespace Orvo::Localization {

namespace {

using Texts = std::unordered_map<std::string, std::string>;  // all texts of a language; the key is "table/entry"

struct State {
    std::string selected{Locale::SourceLanguage};
    std::filesystem::path root;
    std::map<std::string, Texts> loaded;
    Utils::SafeSignal<> changed;  // a SafeSignal, so that all texts are updated even if a listener throws
};

// Created at the first call, so static objects in other source files can use it while they are
// being constructed.
State& Current() {
    static State state;
    return state;
}

Texts Load(const std::string& code) {
    Texts texts;
    // The empty result is stored by TextsOf as well, so a language without a file isn't searched
    // for again at each lookup.
    if (Engine::Content::Find("texts/" + code).empty()) return texts;
    Engine::Guarded("Reading the texts of " + code, [&] {
        nlohmann::ordered_json file = Engine::Content::Read("texts/" + code);
        for (const auto& [table, entries] : file.items()) {
            for (const auto& [entry, text] : entries.items()) {
                // Flattens the two levels into one key, in the form that FindIn builds: {"Shop":
                // {"Title": "Store"}} becomes "Shop/Title" with the value "Store".
                if (text.is_string()) texts[table + "/" + entry] = text.get<std::string>();
                else
                    Engine::Log::Error(
                        fmt::format("texts/{}.json: {} should be a text. Put it in quotes. Path '{}.{}'.", code, text.dump(), table, entry));
            }
        }
    });
    return texts;
}

const Texts& TextsOf(const std::string& code) {
    State& state = Current();
    // The loaded texts belong to one content root. When it changes, all of them are dropped, and
    // pointers that Find and FindIn returned earlier become invalid.
    if (state.root != Engine::Content::Root()) {
        state.loaded.clear();
        state.root = Engine::Content::Root();
    }
    auto found = state.loaded.find(code);
    // Adding to a std::map doesn't move its other elements, so references to the texts of one
    // language stay valid while another is loaded.
    return found != state.loaded.end() ? found->second : state.loaded.emplace(code, Load(code)).first->second;
}

// Cached, because creating the names takes longer than the layout of a text, and many texts need them.
const std::string& NameIn(const std::string& code, const icu::Locale& language) {
    static std::map<std::pair<std::string, std::string>, std::string> languageNames;
    // The key needs both languages: "de" is "German" in English but "Deutsch" in German. A new
    // entry starts empty and is filled below.
    auto [text, isNew] = languageNames.try_emplace({code, language.getName()});
    if (!isNew) return text->second;
    // Some languages write their names in lower case within a sentence. As a heading, "français"
    // becomes "Français".
    UDisplayContext asHeading = UDISPCTX_CAPITALIZATION_FOR_BEGINNING_OF_SENTENCE;
    std::unique_ptr<icu::LocaleDisplayNames> names(icu::LocaleDisplayNames::createInstance(language, &asHeading, 1));
    icu::UnicodeString name;
    names->localeDisplayName(icu::Locale(code.c_str()), name);
    // toUTF8String appends to the cache entry, which is still empty here, and returns a reference
    // to it.
    return name.toUTF8String(text->second);
}

}  // namespace

const std::string& Locale::Selected() { return Current().selected; }
Engine::Signal<>& Locale::Changed() { return Current().changed; }

// The code isn't compared with Available(). With a code that has no file, lookups end at the
// source language.
void Locale::Select(std::string code) {
    if (Current().selected == code) return;
    Current().selected = std::move(code);
    Current().changed.Dispatch();
}

std::vector<std::string> Locale::Available() {
    std::vector<std::string> codes;
    // The stem of the file name is the language code: "pt-BR.json" gives "pt-BR".
    for (const auto& file : Engine::ContentFiles::In(Engine::Content::Root() / "texts")) codes.push_back(file.stem());
    std::sort(codes.begin(), codes.end());
    return codes;
}

const std::string* Locale::Find(std::string_view table, std::string_view entry) {
    const std::string* text = FindIn(Selected(), table, entry);
    return text ? text : FindIn(std::string(SourceLanguage), table, entry);
}

const std::string* Locale::FindIn(const std::string& code, std::string_view table, std::string_view entry) {
    const Texts& texts = TextsOf(code);
    auto text = texts.find(fmt::format("{}/{}", table, entry));
    return text == texts.end() ? nullptr : &text->second;
}

void Locale::Preload(const std::string& code) { TextsOf(code); }

std::string Locale::GetNativeName(const std::string& code) { return NameIn(code, icu::Locale(code.c_str())); }
std::string Locale::GetEnglishName(const std::string& code) { return NameIn(code, icu::Locale::getEnglish()); }

}  // namespace Orvo::Localization
