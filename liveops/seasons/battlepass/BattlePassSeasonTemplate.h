#pragma once

#include "engine/objects/Cast.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Seasonality {

class BattlePassSeasonModule;

// A source of points for a pass. Designers list the sources in the template, and each pass creates its own copies:
//
//     void GemsFoundPointsListener::Initialize(BattlePassSeasonModule&) { _subscriptions.Listen(cave.GemFound, {this, &GemsFoundPointsListener::OnGem}); }
//     void GemsFoundPointsListener::OnGem() { PointsEarned.Dispatch(_pointsPerGem); }
class ABattlePassPointsListener : public Engine::Tracked {
public:
    virtual void Initialize(BattlePassSeasonModule& pass) = 0;
    virtual void Terminate() { _subscriptions.End(); }
    // Adds the services that must be loaded before this source.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}

    Engine::Signal<int> PointsEarned;

protected:
    Core::Subscriptions _subscriptions;
};

// Defines how many points each tier of a pass needs, and the sources of the points.
//
// Tiers count from 0, which every player has from the start. The tiers of the bonus bank come after those of the tracks, and all need the same number
// of points.
class BattlePassSeasonTemplate : public Saving::SavedDefinition {
public:
    using PointsListeners = std::vector<std::shared_ptr<ABattlePassPointsListener>>;
    static void Describe(Engine::TypeBuilder<BattlePassSeasonTemplate>& type);

    int TotalTrackTiers() const { return static_cast<int>(_requiredTrackTierPoints.size()) + 1; }
    int BonusBankTierCount() const { return _useBonusBank ? _bonusBankTiers : 0; }
    int BonusBankRequiredTierPoints() const { return _useBonusBank ? _bonusBankRequiredTierPoints : 0; }
    int TotalTiers() const { return TotalTrackTiers() + BonusBankTierCount(); }

    // Returns the highest tier that is reached with this number of points.
    int CalculateTier(int points) const;
    // Returns the points from this tier to the next one, or -1 if tier is higher than the last tier.
    int GetRequiredTierPoints(int tier) const;
    // Returns the total points that are needed to reach the tier.
    int GetCumulativeRequiredPoints(int tier) const;

    bool AreTiersSkippable() const { return _skipTierCost.IsDefined(); }
    Currencies::CurrencyAmount GetTierSkipCost(int tier) const { return _skipTierCost.Multiply(GetRequiredTierPoints(tier)); }

    const Rewards::ClaimMetaData& ClaimMetaData() const { return _claimMetaData; }
    // Returns the context for generating all rewards of the pass. Usually null.
    const Rewards::IRewardGeneratorContext* RewardContext() const { return _rewardContext ? _rewardContext->GetContext() : nullptr; }
    PointsListeners GetPointsListeners() const;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

private:
    PointsListeners _pointsListeners;           // the sources of points
    Currencies::CurrencyAmount _skipTierCost;   // the price for each point that the skipped tier needs
    int _firstTierRequiredPoints = 0;           // points that the player must earn first, before further points count for the tiers
    std::vector<int> _requiredTrackTierPoints;  // the points for each tier; the number of entries is the number of tiers after the first
    bool _useBonusBank = true;                  // adds a bonus bank after the last tier
    int _bonusBankTiers = 0;                    // the number of tiers in the bonus bank
    int _bonusBankRequiredTierPoints = 0;       // the points for each tier of the bonus bank
    Rewards::ClaimMetaData _claimMetaData;      // how claimed rewards are shown; null: in a window
    std::shared_ptr<Rewards::IRewardGeneratorContextProvider> _rewardContext;  // lets rewards grow, for example with the player's highest stage
};

class BattlePassSeasonTemplateTranslator : public Saving::DefinitionsTranslator<BattlePassSeasonTemplate, BattlePassSeasonTemplateTranslator> {};

// A row of rewards along the tiers. Either free or sold.
class BattlePassTrackDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<BattlePassTrackDefinition>& type);
    int Index() const { return _index; }  // a higher index is a better track
    const VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

private:
    int _index = 0;                             // a higher index is a better track
    VisualPresets::VisualPresetBundle _visual;  // the name and look of the track
};
class BattlePassTrackDefinitionTranslator : public Saving::DefinitionsTranslator<BattlePassTrackDefinition, BattlePassTrackDefinitionTranslator> {};

}  // namespace Orvo::Seasonality
