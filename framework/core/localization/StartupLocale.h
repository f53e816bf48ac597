#pragma once

#include <optional>

#include "engine/types/TypeFwd.h"
#include "framework/core/loader/ILoadable.h"

// In which language the game starts.
namespace Orvo::Localization {

class IStartupLocaleSelector {
public:
    virtual ~IStartupLocaleSelector() = default;
    // None leaves it to the next selector.
    virtual std::optional<std::string> GetStartupLocale(const std::vector<std::string>& available) const = 0;
};

// The one that the player chose last on this device.
class ChosenLocaleSelector : public IStartupLocaleSelector {
public:
    static void Remember(const std::string& code);
    std::optional<std::string> GetStartupLocale(const std::vector<std::string>& available) const override;
};

// The one that the device speaks, unless designers don't want the game to start in it. "de-AT" also takes "de".
class FilteredSystemLocaleSelector : public IStartupLocaleSelector {
public:
    static void Describe(Engine::TypeBuilder<FilteredSystemLocaleSelector>& type);
    std::optional<std::string> GetStartupLocale(const std::vector<std::string>& available) const override;

    std::vector<std::string> IgnoredLocales;
};

enum class PreloadBehavior { NoPreloading = 0, PreloadSelectedLocale = 1, PreloadSelectedLocaleAndFallbacks = 2, PreloadAllLocales = 3 };

// Selects the language while the game boots: that of the first selector that has one, or else English.
class EngineLocalizationPreloader : public Loader::ILoadable {
public:
    static void Describe(Engine::TypeBuilder<EngineLocalizationPreloader>& type);
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;

    std::vector<std::unique_ptr<IStartupLocaleSelector>> StartupSelectors;
    PreloadBehavior Preload = PreloadBehavior::PreloadSelectedLocale;

    void SelectStartupLocale() const;

private:
    std::vector<std::string> LocalesToPreload() const;
};

}  // namespace Orvo::Localization
