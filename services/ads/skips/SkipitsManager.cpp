/*
 * Lets players replace a video with a token or a free skip, and sells them tokens when they run
 * out. TryToSkip leads through the decision: a waiting reward, the usage limit, a free skip, then
 * an offer or a question, and finally the spending. SkipOrWatch adds the video as the last resort
 * and reduces the outcome to whether the reward is due. Since windows and bubbles can stay open
 * for long, balances and the manager itself are checked again after each wait.
 */
#include "services/ads/skips/SkipitsManager.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowManager.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/skips/SkipitsViews.h"

namespace Orvo::Skipits {

using Adverts::IAds;
using Core::AGame;
using Currencies::CurrencyAmount;
using Currencies::ICurrencyManager;

// Forwards three sources to one signal, so that buttons need a single subscription: the token
// balance, the free skip requirement and the forced removal of adverts.
Engine::Task<> SkipitsManager::LoadRoutine(Loader::ProgressCallback) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (auto* pocket = currencies ? currencies->GetCurrencyPocket(_currency.Get()) : nullptr)
        pocket->SignalOnCurrencyChange.AddListener({&_skipStateChanged, &Engine::Signal<>::Dispatch});
    AGame::WhenService<IAds>().Then({this, &SkipitsManager::ListenTo});
    if (_config && _config->FreeSkipRequirement) _config->FreeSkipRequirement->AddFollower({&_skipStateChanged, &Engine::Signal<>::Dispatch});
    co_return;
}

void SkipitsManager::ListenTo(IAds& ads) { ads.ForceRemoveAdsChangeSignal.AddListener({&_skipStateChanged, &Engine::Signal<>::Dispatch}); }

// Tokens

bool SkipitsManager::HasEnoughCurrency(int amount) const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies && _currency && currencies->HasEnoughCurrency(Price().Multiply(amount));
}

// Without a token offer the result is Video, or Disabled if adverts are forcibly removed. For
// example, a player without tokens gets Video while ShowInsufficientSkipCurrency is off, and Skip
// or Choice while it is on.
VideoWithSkipType SkipitsManager::CurrentSkipAvailable(int amount) const {
    using enum VideoWithSkipType;
    if (IsFreeSkipActive()) return Free;
    auto* ads = AGame::Service<IAds>();
    VideoWithSkipType withoutToken = ads && ads->ForceRemoveAds() ? Disabled : Video;
    // SkipitsEnabled stays first: the config is only read once it has returned true.
    bool offersToken = SkipitsEnabled() && !_config->ForceDisableCurrencySkip && (_config->ShowInsufficientSkipCurrency || HasEnoughCurrency(amount));
    if (!offersToken) return withoutToken;
    // A choice needs two options. If the video is ruled out, only the token is left, whatever
    // EnableChoice says.
    return _config->EnableChoice && withoutToken == Video ? Choice : Skip;
}

// Skipping a video

bool SkipitsManager::TrySkipForFree(const std::string& locationID) {
    if (!IsFreeSkipActive()) return false;
    // The flag marks the skip as free; TryToSpendSkipit sends false for a token.
    OnAdSkipped.Dispatch(locationID, true);
    return true;
}

bool SkipitsManager::TryToSpendSkipit(const std::string& locationID, int amount) {
    // Checked before the free skip, so an amount of 0 fails even while skips are free.
    if (amount <= 0) return false;
    // Comes before the spending, so that no token is taken while skips are free.
    if (TrySkipForFree(locationID)) return true;
    auto* currencies = AGame::Service<ICurrencyManager>();
    // HasEnoughCurrency is false without a currency service, and the || stops there, so the
    // pointer is valid in the second half. Listeners hear of the skip only after the tokens have
    // really been taken.
    if (!HasEnoughCurrency(amount) || !currencies->TrySpendCurrency(Price().Multiply(amount))) return false;
    OnAdSkipped.Dispatch(locationID, false);
    return true;
}

// Video tells the caller to go on to the video, Skip that the reward is due, and Nothing to stop.
// The arguments are taken by value because the routine can outlive the caller's own objects while
// it waits.
Engine::Task<SkipResult> SkipitsManager::TryToSkip(std::string locationID, Engine::Ref<Engine::Transform> anchor, Rewards::Reward reward) {
    Engine::Ref<SkipitsManager> skips = AGame::Service<SkipitsManager>();
    if (!skips) co_return SkipResult::Video;
    if (auto* ads = AGame::Service<IAds>()) {
        // Comes before the limit check, so a reward that was already earned can still be
        // collected.
        if (ads->HasReward(locationID)) co_return SkipResult::Video;  // the video was already watched
        if (!ads->GrantsRewardAt(locationID)) co_return SkipResult::Nothing;
    }
    if (skips->TrySkipForFree(locationID)) co_return SkipResult::Skip;
    if (!skips->HasEnoughCurrency()) {
        CurrencyAmount price = skips->Price();
        // If the reward isn't worth the price of one token, no tokens are offered for sale and the
        // player is sent to the video.
        if (reward && !Rewards::IsWorthBuying(reward, {&price, 1})) co_return SkipResult::Video;
        SkipResult answer = co_await skips->OfferTokens();
        if (answer != SkipResult::Skip) co_return answer;
        // The manager may be gone after the wait, so the reference is tested again. If the token
        // can't be spent after all, the video remains as a fallback.
        co_return skips && skips->TryToSpendSkipit(locationID, 1) ? SkipResult::Skip : SkipResult::Video;
    }
    SkipResult choice = SkipResult::Skip;
    VideoWithSkipType available = skips->CurrentSkipAvailable();
    if (available == VideoWithSkipType::Video || available == VideoWithSkipType::Disabled) co_return SkipResult::Video;
    // The bubble needs an element to sit beside. Without an anchor no question is asked, and the
    // choice stays at Skip.
    if (available == VideoWithSkipType::Choice && anchor) choice = co_await AskWhich(skips->_infoBubblePrefab.Get(), *anchor, {skips->Price()});
    if (choice != SkipResult::Skip) co_return choice;
    // The player has chosen the token here, so if spending it fails, no video is started in its
    // place.
    co_return skips && skips->TryToSpendSkipit(locationID, 1) ? SkipResult::Skip : SkipResult::Nothing;
}

// Returns true only if the reward is due. The video is awaited only for the result Video; Nothing
// gives false at once. While another video is running, the request is refused before anything can
// be spent.
Engine::Task<bool> SkipitsManager::SkipOrWatch(std::string locationID, Engine::Ref<Engine::Transform> anchor, Rewards::Reward reward) {
    if (Adverts::IsVideoRunning()) co_return false;
    SkipResult result = co_await TryToSkip(locationID, anchor, std::move(reward));
    co_return result == SkipResult::Skip || (result == SkipResult::Video && co_await Adverts::WatchVideo(locationID));
}

Engine::Task<SkipResult> SkipitsManager::AskWhich(SkipitsBubbleController* bubblePrefab, Engine::Transform& target,
                                                  std::vector<CurrencyAmount> price) {
    auto* bubbles = AGame::Service<InfoBubbles::InfoBubbleManager>();
    if (!bubbles) co_return SkipResult::Nothing;
    auto definition = std::make_shared<SkipitsBubbleDefinition>(bubblePrefab, std::move(price));
    Engine::Ref<SkipitsBubbleController> bubble =
        Engine::As<SkipitsBubbleController>(bubbles->ShowBubble(definition, target, InfoBubbles::InfoBubblePlacement::TopMiddle));
    if (!bubble) co_return SkipResult::Nothing;
    // Compares the address of the definition. The routine holds the definition until it ends, so
    // no other one can have the same address in the meantime.
    auto showsThisQuestion = [&] {
        return bubble && bubble->CurrentBaseDefinition() == definition.get();
    };  // false once the bubble shows another question
    co_await Engine::Until([&] { return !showsThisQuestion() || !bubble->IsVisible(); });
    // Asked once more because the wait also ends when another question takes over the bubble, and
    // that question's answer must not be used here.
    co_return showsThisQuestion() ? bubble->Result() : SkipResult::Nothing;
}

// Selling tokens

bool SkipitsOfferConfig::IsDue() const {
    // Without a window or a saved time there is nothing to show or to measure from, so no offer is
    // due.
    if (!OfferWindow || !LastOfferShownTime || !Conditions::ConditionExtensions::TryEvaluate(Requirement)) return false;
    bool isPeriodic = CooldownType == CooldownTypeEnum::Periodic;
    // A cooldown of 0 makes the offer due each time the requirement holds. This applies only to
    // the type that counts from the last offer; Periodic goes on to its cycle.
    if (!isPeriodic && TimeSpan(Cooldown) <= TimeSpan::zero()) return true;
    auto period = isPeriodic ? Timer::Period::Cycle(PeriodDuration, PeriodicStartTime) : Timer::Period::Since(Cooldown);
    return period.HasPassedSince(LastOfferShownTime->GetValue());
}

// Opens the window that sells tokens. The time of the offer is only saved if the window has really opened, because otherwise the next offer would
// come too late.
Engine::Task<SkipResult> SkipitsManager::OfferTokens() {
    auto* windows = AGame::Service<View::WindowManager>();
    SkipitsOfferConfig* offer = _config ? _config->Offer.Get() : nullptr;
    // Video is the answer whenever no offer is made, so that the player still has a way to the
    // reward.
    if (!SkipitsEnabled() || !windows || !offer || HasEnoughCurrency() || !offer->IsDue()) co_return SkipResult::Video;
    View::WindowDetail* window = windows->OpenWindowOnRoot(offer->OfferWindow.Get());
    if (!window) co_return SkipResult::Video;
    // Shared with the listener, which may be called after this routine has ended.
    auto isOpened = std::make_shared<bool>(false);
    window->OnOpened.Add({this, [offer, isOpened](View::WindowDetail&) {
                              *isOpened = true;
                              auto& lastShownTime = *offer->LastOfferShownTime;
                              lastShownTime.SetValue(Timer::Period::Count(lastShownTime.GetValue()));
                              lastShownTime.SetDirty(Saving::DirtyFlag::OnEndOfFrame);
                          }});
    View::WindowReturnData answer = co_await View::AnswerOf(window);
    // Waits only if the player now has enough tokens. The balance is then read again, since it may
    // have changed during the delay.
    if (HasEnoughCurrency() && offer->ApplySkipitDelaySeconds > 0) co_await Engine::UnscaledSeconds(offer->ApplySkipitDelaySeconds);
    if (HasEnoughCurrency()) co_return SkipResult::Skip;
    bool wantsVideo = answer.TryCastResult<bool>();  // only the button for the video returns a result
    // A window that never opened must not cost the player the video. If it did open and was closed
    // without a purchase or the video button, the player has declined, and nothing follows.
    co_return wantsVideo || !*isOpened ? SkipResult::Video : SkipResult::Nothing;
}

class SkipitsEnabledRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<SkipitsEnabledRequirement>& type) {
        type.SaveName("SkipitsEnabledRequirement").FormerName("SkipitsEnabledCond").Base<ABoolRequirement>();
    }

protected:
    // Without the manager the requirement is not met.
    bool GetValue() const override {
        auto* skips = AGame::Service<SkipitsManager>();
        return skips && skips->SkipitsEnabled();
    }
};

void SkipitsOfferConfig::Describe(Engine::TypeBuilder<SkipitsOfferConfig>& type) {
    using Self = SkipitsOfferConfig;
    type.Fields<&Self::Requirement, &Self::CooldownType, &Self::Cooldown, &Self::PeriodDuration, &Self::PeriodicStartTime>();
    // The short names are the keys in the saved data, so renaming one would cut it off from values
    // stored under it.
    type.Saved("ctype", &Self::CooldownType);
    type.Saved("cd", &Self::Cooldown);
    type.Saved("pDur", &Self::PeriodDuration);
    type.Saved("pStartTime", &Self::PeriodicStartTime);
    type.Saved("delay", &Self::ApplySkipitDelaySeconds);
    type.Field<&Self::LastOfferShownTime>().Needed();
    type.Field<&Self::OfferWindow>().Needed();
    // Bounds the wait in OfferTokens to ten seconds at most; 0 turns it off.
    type.Field<&Self::ApplySkipitDelaySeconds>().Between(0, 10);
}
void SkipitsConfig::Describe(Engine::TypeBuilder<SkipitsConfig>& type) {
    using Self = SkipitsConfig;
    type.Both<&Self::EnableSkipits, &Self::EnableChoice, &Self::FreeSkipRequirement>();
    type.Fields<&Self::ShowInsufficientSkipCurrency, &Self::ForceDisableCurrencySkip, &Self::Offer>();
}
void SkipitsManager::Describe(Engine::TypeBuilder<SkipitsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&SkipitsManager::_config>().Needed();
    type.Field<&SkipitsManager::_currency>().Needed();
    type.Field<&SkipitsManager::_infoBubblePrefab>();
}

}  // namespace Orvo::Skipits
