#include "framework/core/localization/Locale.h"

#include <unicode/locid.h>
#include <unicode/unistr.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Content.h"

namespace Orvo::Localization {

namespace {

constexpr const char* SourceLanguage = "en";

using Texts = std::unordered_map<std::string, std::string>;  // by "table/entry"

struct State {
    std::string selected = SourceLanguage;
    std::filesystem::path root;
    std::map<std::string, Texts> loaded;
    Engine::Signal<> changed;
};

State& Current() {
    static State state;
    return state;
}

Texts Load(const std::string& code) {
    Texts texts;
    if (Engine::Content::Find("texts/" + code).empty()) return texts;
    Engine::Guarded("[Locale] " + code, [&] {
        nlohmann::ordered_json file = Engine::Content::Read("texts/" + code);
        for (const auto& [table, entries] : file.items()) {
            for (const auto& [entry, text] : entries.items()) texts[table + "/" + entry] = text.get<std::string>();
        }
    });
    return texts;
}

const Texts& TextsOf(const std::string& code) {
    State& state = Current();
    if (state.root != Engine::Content::Root()) {
        state.loaded.clear();
        state.root = Engine::Content::Root();
    }
    auto found = state.loaded.find(code);
    return found != state.loaded.end() ? found->second : state.loaded.emplace(code, Load(code)).first->second;
}

std::string NameIn(const std::string& code, const icu::Locale& language) {
    icu::UnicodeString name;
    icu::Locale(code.c_str()).getDisplayName(language, name);
    std::string text;
    return name.toUTF8String(text);
}

}  // namespace

const std::string& Locale::Selected() { return Current().selected; }
Engine::Signal<>& Locale::Changed() { return Current().changed; }

void Locale::Select(std::string code) {
    if (Current().selected == code) return;
    Current().selected = std::move(code);
    Current().changed.Dispatch();
}

std::vector<std::string> Locale::Available() {
    std::vector<std::string> codes;
    std::error_code missing;
    for (const auto& file : std::filesystem::directory_iterator(Engine::Content::Root() / "texts", missing)) codes.push_back(file.path().stem());
    std::sort(codes.begin(), codes.end());
    return codes;
}

const std::string* Locale::Find(std::string_view table, std::string_view entry) {
    std::string key = fmt::format("{}/{}", table, entry);
    for (const std::string& code : {Selected(), std::string(SourceLanguage)}) {
        const Texts& texts = TextsOf(code);
        if (auto text = texts.find(key); text != texts.end()) return &text->second;
    }
    return nullptr;
}

std::string Locale::GetNativeName(const std::string& code) { return NameIn(code, icu::Locale(code.c_str())); }
std::string Locale::GetEnglishName(const std::string& code) { return NameIn(code, icu::Locale::getEnglish()); }

}  // namespace Orvo::Localization
