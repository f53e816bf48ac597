/*
 * Turns the earnings reported by the offer wall into letters with rewards. The wall reports
 * running totals, so a custom wallet for each wall remembers how much was already paid, and only
 * the difference is sent. Reports come from a signal or from a request, and both end in Pay, which
 * adds the letter and then raises the wallet to the new totals. This makes repeated reports
 * harmless.
 */
#include "services/ads/offerwall/OfferWallManager.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/ads/IAds.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Orvo::Adverts {

using Core::AGame;
using Currencies::CurrencyPocket;
using Currencies::ICurrencyManager;
using News::INewsFeed;

void OfferWallManager::OnCreate() {
    AServiceManager::OnCreate();
    // Waits for all three services, although ListenTo uses only the first, because Pay can't send
    // or record anything without the other two.
    AGame::OnServices<IAds, INewsFeed, ICurrencyManager>({this, &OfferWallManager::ListenTo});
}

void OfferWallManager::ListenTo(IAds& ads, INewsFeed&, ICurrencyManager&) {
    ads.OnOfferWallCurrencyChangeSignal.AddListener({this, &OfferWallManager::Pay});
    CheckAtStart();
}

Engine::Task<> OfferWallManager::CheckAtStart() {
    try {
        co_await CheckForRewards();
    } catch (const std::exception&) {
        // The offer wall isn't connected yet. It reports the earnings when it is connected, and Pay is called then.
    }
}

// Returns whether a letter was sent while it ran, and throws if there is no ads service. It
// compares the counter, so letters sent through the signal during the wait count too: a change
// from 2 to 3 gives true.
Engine::Task<bool> OfferWallManager::CheckForRewards() {
    auto* ads = AGame::Service<IAds>();
    if (!ads) throw std::runtime_error("OfferWall not available");
    Engine::Ref<OfferWallManager> self = this;
    int before = _sentLetterCount;
    std::vector<OfferWallReport> reports = co_await ads->GetOfferWallCurrencyUpdates();
    // The manager may have been destroyed during the wait, and its members must not be used then.
    if (!self) co_return false;
    for (const OfferWallReport& report : reports) Pay(report);
    co_return _sentLetterCount > before;
}

// Returns null for an unknown ID and for an entry without a currency. CountEarnings logs both and
// skips the update.
Currencies::ABaseCurrencyDefinition* OfferWallManager::TranslateId(const std::string& currencyID) const {
    auto found = std::ranges::find(_translationEntries, currencyID, &CurrencyIDToDefinition::ID);
    return found == _translationEntries.end() ? nullptr : found->CurrencyDefinition.Get();
}

// Returns the wall's total earnings without those that are already paid out.
OfferWallManager::Earnings OfferWallManager::CountEarnings(const OfferWallReport& report, Currencies::Wallet& totals, bool isFirst) const {
    Earnings earnings{.ID = std::string(LetterPrefix) + report.WalletID};
    for (const OfferWallCurrencyUpdate& update : report.Updates) {
        auto* currency = TranslateId(update.CurrencyID);
        CurrencyPocket* pocket = currency ? totals.GetCurrencyPocket(currency) : nullptr;
        if (!pocket) {
            Debug::LogError(fmt::format("[OfferWall] There is no currency for '{}'", update.CurrencyID), this);
            continue;
        }
        // Limits the total to the range from 0 to 2147483647.
        std::int64_t total = std::clamp<std::int64_t>(update.Total, 0, std::numeric_limits<int>::max());
        // In a new wallet, everything before the latest change counts as paid. With a total of 500
        // and a change of 120 the pocket starts at 380, so 120 is earned. A negative change counts
        // as 0 and earns nothing.
        if (isFirst)
            pocket->Set(static_cast<double>(std::max<std::int64_t>(total - std::max<std::int64_t>(update.Change, 0), 0)),
                        Saving::DirtyFlag::OnEndOfFrame);
        std::int64_t earned = total - pocket->Value();
        // Two IDs can stand for the same currency. The pocket is raised only later in Pay, so
        // without this check the second one would be paid from the same old value.
        bool isDuplicate = std::ranges::count(earnings.Totals, pocket, &std::pair<CurrencyPocket*, double>::first) > 0;
        if (earned <= 0 || isDuplicate) continue;
        earnings.Reward->AddReward(Rewards::CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(currency, earned));
        earnings.Totals.emplace_back(pocket, static_cast<double>(total));
        // The totals become part of the letter's ID, so a later letter with higher totals gets a
        // different one.
        earnings.ID += fmt::format("_{}", total);
    }
    return earnings;
}

void OfferWallManager::Pay(const OfferWallReport& report) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto* news = AGame::Service<INewsFeed>();
    if (!currencies || !news) return;  // the next report contains the same earnings
    // Must be determined before the next line, which creates the wallet.
    bool isFirst = !currencies->ContainsCustomWallet(report.WalletID);
    Earnings earnings = CountEarnings(report, currencies->GetOrCreateCustomWallet(report.WalletID), isFirst);
    if (earnings.Totals.empty()) return;

    DateTime now = Timer::TimerUtils::UtcNow();
    News::NewsInterval interval{now, now + _newsExpirationDuration};
    news->AddPersistentNewsEntry({.ID = earnings.ID,
                                  .Text = _newsTextConfig,
                                  .Time = {interval, interval},
                                  .IsPopup = true,
                                  .Components = {std::make_shared<News::RewardInstanceNewsComponent>(earnings.Reward)}});
    // Logs the amount of the first currency only. This has to happen before the pockets are
    // raised, or the difference would be 0.
    const auto& [first, firstTotal] = earnings.Totals.front();
    Debug::LogWarning(fmt::format("[OfferWall] Claimed {:.0f}", firstTotal - first->ExactValue()), this);
    // Stores the reported totals instead of adding the amounts, so the same report yields no
    // earnings next time.
    for (const auto& [pocket, total] : earnings.Totals) pocket->Set(total, Saving::DirtyFlag::OnEndOfFrame);
    ++_sentLetterCount;
}

void OfferWallManager::CurrencyIDToDefinition::Describe(Engine::TypeBuilder<CurrencyIDToDefinition>& type) {
    type.Field("id", &CurrencyIDToDefinition::ID);
    type.Field<&CurrencyIDToDefinition::CurrencyDefinition>().Needed();
}
void OfferWallManager::Describe(Engine::TypeBuilder<OfferWallManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&OfferWallManager::_translationEntries, &OfferWallManager::_newsTextConfig, &OfferWallManager::_newsExpirationDuration>();
}

}  // namespace Orvo::Adverts
