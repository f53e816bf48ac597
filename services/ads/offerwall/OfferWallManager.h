#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "services/Fwd.h"
#include "services/ads/AAdverts.h"
#include "services/news/NewsEntry.h"

namespace Orvo::Adverts {

// Sends the player's earnings from offer walls in a letter. A wall only reports the total, so the amount that was already paid out is
// stored in a separate wallet per wall. Repeated reports therefore never pay twice.
class OfferWallManager : public Core::AServiceManager<OfferWallManager> {
public:
    static constexpr std::string_view LetterPrefix = "offerwall_";  // prefix of the letters' IDs
    static void Describe(Engine::TypeBuilder<OfferWallManager>& type);

    // Requests a report. Returns true if there were new earnings, for which a letter was sent. Throws if the wall doesn't answer.
    Engine::Task<bool> CheckForRewards();
    void Pay(const OfferWallReport& report);

protected:
    void OnCreate() override;

private:
    struct CurrencyIDToDefinition {
        static void Describe(Engine::TypeBuilder<CurrencyIDToDefinition>& type);
        std::string ID;  // ID of the currency on the offer wall
        Engine::Ref<Currencies::ABaseCurrencyDefinition> CurrencyDefinition;
    };
    struct Earnings {
        std::string ID;  // the letter's ID; the same earnings always have the same ID
        std::shared_ptr<Rewards::MultiRewardInstance> Reward = std::make_shared<Rewards::MultiRewardInstance>();
        std::vector<std::pair<Currencies::CurrencyPocket*, double>> Totals;
    };
    void ListenTo(IAds& ads, News::INewsFeed&, Currencies::ICurrencyManager&);
    Engine::Task<> CheckAtStart();
    Earnings CountEarnings(const OfferWallReport& report, Currencies::Wallet& totals, bool isFirst) const;
    Currencies::ABaseCurrencyDefinition* TranslateId(const std::string& currencyID) const;

    std::vector<CurrencyIDToDefinition> _translationEntries;
    News::NewsTextConfig _newsTextConfig;
    DataStructures::UTimeSpan _newsExpirationDuration{std::chrono::hours(72)};
    int _sentLetterCount = 0;  // letters sent in this session
};

}  // namespace Orvo::Adverts
