#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::Adverts {
class IAds;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::Skipits {

class SkipitsBubbleController;

// How a video may be spared now: not at all, by a token, by either, for free, or neither is to be had.
enum class VideoWithSkipType { Video = 0, Skip = 1, Choice = 2, Free = 3, Disabled = 4 };
// What came of asking.
enum class SkipResult { Nothing = 0, Video = 1, Skip = 2 };

// So long after the last time, or once in each period.
enum class CooldownTypeEnum { Cooldown = 0, Periodic = 1 };

// Offers tokens to who has none when he wants to see a video, once in a while.
class SkipitsOfferConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<SkipitsOfferConfig>& type);
    bool IsDue() const;

    std::unique_ptr<Unlockables::IRequirement> Requirement;
    CooldownTypeEnum CooldownType = CooldownTypeEnum::Cooldown;
    DataStructures::UTimeSpan Cooldown{std::chrono::days(1)}, PeriodDuration{std::chrono::days(1)};
    DataStructures::UDateTime PeriodicStartTime;
    Engine::Ref<Saving::PersistentDateTimeVariable> LastOfferShownTime;
    Engine::Ref<View::WindowDefinition> OfferWindow;
};

class SkipitsConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<SkipitsConfig>& type);

    bool EnableSkipits = false;
    bool EnableChoice = true;  // who has a token may watch all the same
    std::unique_ptr<Unlockables::IRequirement> FreeSkipRequirement;
    bool ShowInsufficientSkipCurrency = true;  // offers to pay with a token also to who has none
    bool ForceDisableCurrencySkip = false;
    Engine::Ref<SkipitsOfferConfig> Offer;
};

// Tokens that spare the player a video: he gets at once what it would have paid.
class SkipitsManager : public Loader::ALoadableServiceManager<SkipitsManager> {
public:
    static void Describe(Engine::TypeBuilder<SkipitsManager>& type);

    // Lets the player spare himself a video, if he can and wants to. Skip: a token is gone or he needs none, and he has earned what the
    // video pays; Video: he is to watch it; Nothing: he has changed his mind. What asks him points at the anchor.
    static Engine::Task<SkipResult> TryToSkip(std::string locationID, Engine::Ref<Engine::Transform> anchor);
    // The same with the video, where he chooses that. True when he has earned what it pays.
    static Engine::Task<bool> SkipOrWatch(std::string locationID, Engine::Ref<Engine::Transform> anchor);

    bool SkipitsEnabled() const { return _config && _config->EnableSkipits; }
    bool IsFreeSkipActive() const;
    bool HasEnoughCurrency(int amount = 1) const;
    VideoWithSkipType CurrentSkipAvailable(int amount = 1) const;
    bool TryToSpendSkipit(const std::string& locationID, int amount);
    bool TrySkipForFree(const std::string& locationID);
    Currencies::CurrencyAmount Price() const;

    // The answers above may have changed.
    Engine::Signal<>& SkipStateChanged() { return _skipStateChanged; }
    Utils::SafeSignal<std::string, bool> OnAdSkipped;  // with the location, and whether it was free

    // True when he has more tokens then.
    Engine::Task<bool> OfferTokens();
    // Points at something and lets the player choose between a video and a price.
    Engine::Task<SkipResult> AskWhich(Engine::Transform& target, std::vector<Currencies::CurrencyAmount> price) const;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    void Follow(Adverts::IAds& ads);
    void OnCurrencyChange(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { _skipStateChanged.Dispatch(); }
    void OnForceRemoveAds(bool) { _skipStateChanged.Dispatch(); }
    void OnRequirementChange() { _skipStateChanged.Dispatch(); }

    Engine::Ref<SkipitsConfig> _config;
    Engine::Ref<Currencies::CurrencyDefinitionInt> _currency;
    Engine::Ref<SkipitsBubbleController> _infoBubblePrefab;
    Utils::SafeSignal<> _skipStateChanged;
};

class SkipitsEnabledRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<SkipitsEnabledRequirement>& type);

protected:
    bool GetValue() const override;
};

}  // namespace Orvo::Skipits
