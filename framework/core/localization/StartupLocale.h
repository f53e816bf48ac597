#pragma once

#include <optional>

#include "engine/Fwd.h"
#include "framework/core/loader/ILoadable.h"

// Selects the language in which the game starts.
namespace Orvo::Localization {

class IStartupLocaleSelector {
public:
    virtual ~IStartupLocaleSelector() = default;
    // Returns one of the available languages, or nullopt to let the next selector decide.
    virtual std::optional<std::string> GetStartupLocale(const std::vector<std::string>& available) const = 0;
};

// Selects the language that the player chose last on this device.
class ChosenLocaleSelector : public IStartupLocaleSelector {
public:
    static void Remember(const std::string& code);
    std::optional<std::string> GetStartupLocale(const std::vector<std::string>& available) const override;
};

// Selects the device's language, unless designers exclude it. If only "de" is available, it is used for "de-AT".
class FilteredSystemLocaleSelector : public IStartupLocaleSelector {
public:
    static void Describe(Engine::TypeBuilder<FilteredSystemLocaleSelector>& type);
    std::optional<std::string> GetStartupLocale(const std::vector<std::string>& available) const override;

    std::vector<std::string> IgnoredLocales;
};

enum class PreloadBehavior { NoPreloading = 0, PreloadSelectedLocale = 1, PreloadSelectedLocaleAndFallbacks = 2, PreloadAllLocales = 3 };

// Selects the language during the boot: the result of the first selector that returns one, or English.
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
