/*
 * Chooses the language at the start and loads its texts. Load first lets SelectStartupLocale ask
 * the selectors in their order, and only then works out which languages to preload, since that
 * depends on the choice. The selectors take a code from the preferences or from the system and
 * match it against the available languages with BestOf.
 */
#include "framework/core/localization/StartupLocale.h"

#include <unicode/locid.h>

#include "engine/Log.h"
#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/localization/Locale.h"

namespace Orvo::Localization {

namespace {

constexpr std::string_view ChosenLocaleID = "ChosenLocale";

std::optional<std::string> BestOf(const std::vector<std::string>& available, std::string code) {
    // Drops the last part of the code until it matches: "zh-Hant-TW", "zh-Hant", "zh". An empty
    // code gives nullopt at once.
    while (!code.empty()) {
        if (std::ranges::find(available, code) != available.end()) return code;
        std::size_t part = code.rfind('-');
        code.resize(part == std::string::npos ? 0 : part);
    }
    return std::nullopt;
}

std::string SystemLocale() {
    // ICU functions do nothing if the status already holds an error, so it must be initialized.
    UErrorCode status = U_ZERO_ERROR;
    std::string code = icu::Locale::getDefault().toLanguageTag<std::string>(status);
    // An empty code matches no language, so after a failure the next selector decides.
    return U_SUCCESS(status) ? code : "";
}

}  // namespace

void ChosenLocaleSelector::Remember(const std::string& code) {
    Engine::Preferences::SetString(ChosenLocaleID, code);
    Engine::Guarded("Saving the language", Engine::Preferences::Save);  // if saving fails, the new language is still used until the game ends
}

std::optional<std::string> ChosenLocaleSelector::GetStartupLocale(const std::vector<std::string>& available) const {
    return BestOf(available, Engine::Preferences::GetString(ChosenLocaleID));
}

std::optional<std::string> FilteredSystemLocaleSelector::GetStartupLocale(const std::vector<std::string>& available) const {
    std::optional<std::string> code = BestOf(available, SystemLocale());
    // Compares the matched language, not the system's code: ignoring "de" also excludes a "de-AT"
    // device that falls back to "de".
    bool isIgnored = code && std::ranges::find(IgnoredLocales, *code) != IgnoredLocales.end();
    return isIgnored ? std::nullopt : code;
}

void EngineLocalizationPreloader::SelectStartupLocale() const {
    std::vector<std::string> available = Locale::Available();
    for (const auto& selector : StartupSelectors) {
        // An empty entry in the list counts as a selector without an answer.
        std::optional<std::string> code = selector ? selector->GetStartupLocale(available) : std::nullopt;
        if (code) return Locale::Select(*code);
    }
    Locale::Select(std::string(Locale::SourceLanguage));
}

std::vector<std::string> EngineLocalizationPreloader::LocalesToPreload() const {
    switch (Preload) {
        case PreloadBehavior::NoPreloading: return {};
        case PreloadBehavior::PreloadSelectedLocale: return {Locale::Selected()};
        case PreloadBehavior::PreloadSelectedLocaleAndFallbacks: return {Locale::Selected(), std::string(Locale::SourceLanguage)};
        case PreloadBehavior::PreloadAllLocales: return Locale::Available();
    }
    return {};
}

// Errors are only logged, so that the player can start the game in another language.
Engine::Task<> EngineLocalizationPreloader::Load(Loader::ProgressCallback progressCallback) {
    Engine::Guarded("Choosing the language", [this] { SelectStartupLocale(); });
    // Must follow the selection, because it reads the selected language.
    std::vector<std::string> codes = LocalesToPreload();
    for (std::size_t i = 0; i < codes.size(); ++i) {
        Locale::Preload(codes[i]);
        // Waits a frame after each language, so that loading several doesn't block the game in one
        // long step.
        co_await Engine::NextFrame();
        // Two languages report 0.5 and 1. Without any language the callback is not called.
        if (progressCallback) progressCallback(static_cast<float>(i + 1) / static_cast<float>(codes.size()));
    }
}

void FilteredSystemLocaleSelector::Describe(Engine::TypeBuilder<FilteredSystemLocaleSelector>& type) {
    type.Field("ignore", &FilteredSystemLocaleSelector::IgnoredLocales);
}
void EngineLocalizationPreloader::Describe(Engine::TypeBuilder<EngineLocalizationPreloader>& type) {
    type.Field("selectors", &EngineLocalizationPreloader::StartupSelectors);
    type.Field<&EngineLocalizationPreloader::Preload>().FormerName("mobilePreloadBehavior");
}
static const Engine::Described<ChosenLocaleSelector> described;

}  // namespace Orvo::Localization
