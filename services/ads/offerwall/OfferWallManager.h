#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "services/ads/AAdverts.h"
#include "services/news/NewsEntry.h"

namespace Orvo::Currencies {
class ICurrencyManager;
}
namespace Orvo::News {
class INewsFeed;
}

namespace Orvo::Adverts {

class IAds;

// Brings the player what he has earned on offer walls, in a letter. A wall only says how much that is all in all; how much of it he has
// had is kept in a wallet of that wall. So it doesn't matter how often, or in which way, the wall says it.
class OfferWallManager : public Core::AServiceManager<OfferWallManager> {
public:
    static constexpr std::string_view LetterPrefix = "offerwall_";  // of their IDs
    static void Describe(Engine::TypeBuilder<OfferWallManager>& type);

    // Asks the wall. True when there was something new, for which there is a letter now. Throws when the wall doesn't say.
    Engine::Task<bool> CheckForRewards();
    void Pay(const OfferWallReport& report);

protected:
    void OnCreate() override;

private:
    struct CurrencyIDToDefinition {
        static void Describe(Engine::TypeBuilder<CurrencyIDToDefinition>& type);
        std::string ID;  // as the wall calls it
        Engine::Ref<Currencies::ABaseCurrencyDefinition> CurrencyDefinition;
    };
    struct Earnings {
        std::string ID;  // of the letter: the same earnings always make the same one
        std::shared_ptr<Rewards::MultiRewardInstance> Reward = std::make_shared<Rewards::MultiRewardInstance>();
        std::vector<std::pair<Currencies::CurrencyPocket*, double>> Totals;
    };
    void Follow(IAds& ads, News::INewsFeed&, Currencies::ICurrencyManager&);
    Engine::Task<> CheckAtStart();
    Earnings CountEarnings(const OfferWallReport& report, Currencies::Wallet& paid, bool isFirst) const;
    Currencies::ABaseCurrencyDefinition* TranslateId(const std::string& currencyID) const;

    std::vector<CurrencyIDToDefinition> _translationEntries;
    News::NewsTextConfig _newsTextConfig;
    DataStructures::UTimeSpan _newsExpirationDuration{std::chrono::hours(72)};
    int _letters = 0;  // written in this run
};

}  // namespace Orvo::Adverts
