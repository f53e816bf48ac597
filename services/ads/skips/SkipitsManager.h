#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/window/InfoBubbleManager.h"
#include "services/Fwd.h"

namespace Orvo::Skipits {

class SkipitsBubbleController;

// How a video can be skipped now: not at all, by a token, optionally by a token, or for free. Disabled: neither a video nor a token is
// available.
enum class VideoWithSkipType { Video = 0, Skip = 1, Choice = 2, Free = 3, Disabled = 4 };
// The result of an attempt to skip a video.
enum class SkipResult { Nothing = 0, Video = 1, Skip = 2 };

// Defines how often tokens are offered. Cooldown: when a fixed time has passed since the last offer. Periodic: once in each period, such as once a
// day.
enum class CooldownTypeEnum { Cooldown = 0, Periodic = 1 };

// Offers tokens occasionally to players who request a video and have none.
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
    float ApplySkipitDelaySeconds = 0;  // seconds between the end of an offer in which the player bought tokens, and the use of the first token
};

class SkipitsConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<SkipitsConfig>& type);

    bool EnableSkipits = false;
    bool EnableChoice = true;  // players with a token can still choose the video
    std::unique_ptr<Unlockables::IRequirement> FreeSkipRequirement;
    bool ShowInsufficientSkipCurrency = true;  // also offers payment with a token to players without one
    bool ForceDisableCurrencySkip = false;
    Engine::Ref<SkipitsOfferConfig> Offer;
};

// Manages tokens that skip a video and grant its reward immediately.
class SkipitsManager : public Loader::ALoadableServiceManager<SkipitsManager, InfoBubbles::InfoBubbleManager, Currencies::ICurrencyManager> {
public:
    static void Describe(Engine::TypeBuilder<SkipitsManager>& type);

    // Lets the player skip a video, if possible. Returns Skip if the reward is earned, by a token or for free; Video if the video should be
    // shown; Nothing if the player cancels, or if the location grants no reward now. The question is shown beside the anchor. If the reward of the
    // video is given and is worth less than a token, no tokens are offered.
    static Engine::Task<SkipResult> TryToSkip(std::string locationID, Engine::Ref<Engine::Transform> anchor, Rewards::Reward reward = nullptr);
    // Lets the player skip the video or watch it, see TryToSkip. Returns true if the reward is earned.
    static Engine::Task<bool> SkipOrWatch(std::string locationID, Engine::Ref<Engine::Transform> anchor, Rewards::Reward reward = nullptr);

    bool SkipitsEnabled() const { return _config && _config->EnableSkipits; }
    bool IsFreeSkipActive() const { return _config && _config->FreeSkipRequirement && _config->FreeSkipRequirement->Evaluate(); }
    bool HasEnoughCurrency(int amount = 1) const;
    VideoWithSkipType CurrentSkipAvailable(int amount = 1) const;
    bool TryToSpendSkipit(const std::string& locationID, int amount);
    bool TrySkipForFree(const std::string& locationID);
    Currencies::CurrencyAmount Price() const { return {_currency.Get(), 1}; }

    // Dispatched when the player may be able to skip videos in another way than before, for example because the number of tokens has changed.
    Engine::Signal<>& SkipStateChanged() { return _skipStateChanged; }
    Utils::SafeSignal<std::string, bool> OnAdSkipped;  // dispatched with the video's location, and true if the player skipped it for free

    // Offers tokens to a player without any, if an offer is due. Returns Skip if the player then has enough, Nothing if the player closes the window
    // without a choice, and otherwise Video.
    Engine::Task<SkipResult> OfferTokens();
    // Shows the bubble at the target. It offers a choice between the video and a price.
    static Engine::Task<SkipResult> AskWhich(SkipitsBubbleController* bubblePrefab, Engine::Transform& target,
                                             std::vector<Currencies::CurrencyAmount> price);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    void ListenTo(Adverts::IAds& ads);

    Engine::Ref<SkipitsConfig> _config;
    Engine::Ref<Currencies::CurrencyDefinitionInt> _currency;
    Engine::Ref<SkipitsBubbleController> _infoBubblePrefab;
    Utils::SafeSignal<> _skipStateChanged;
};

}  // namespace Orvo::Skipits
