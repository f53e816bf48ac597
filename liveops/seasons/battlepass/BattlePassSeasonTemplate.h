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

// Where the points of a pass come from. Designers list the sources in its template, and each pass has copies of its own:
//
//     void GemsFoundPointsListener::Initialize(BattlePassSeasonModule&) { cave.GemFound.AddListener({this, &GemsFoundPointsListener::OnGem}); }
//     void GemsFoundPointsListener::Terminate() { cave.GemFound.RemoveListener({this, &GemsFoundPointsListener::OnGem}); }
//     void GemsFoundPointsListener::OnGem() { PointsEarned.Dispatch(_pointsPerGem); }
class ABattlePassPointsListener : public Engine::Tracked {
public:
    virtual void Initialize(BattlePassSeasonModule& pass) = 0;
    virtual void Terminate() = 0;
    // Services that have to be there before it.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}

    Engine::Signal<int> PointsEarned;
};

// How many points the tiers of a pass take, and where they come from.
//
// Tiers count from 0, which everybody has. After those of the tracks come those of the bonus bank, all of one size.
class BattlePassSeasonTemplate : public Saving::SavedDefinition {
public:
    using PointsListeners = std::vector<std::shared_ptr<ABattlePassPointsListener>>;
    static void Describe(Engine::TypeBuilder<BattlePassSeasonTemplate>& type);

    int TotalTrackTiers() const { return static_cast<int>(_requiredTrackTierPoints.size()) + 1; }
    int BonusBankTierCount() const { return _useBonusBank ? _bonusBankTiers : 0; }
    int BonusBankRequiredTierPoints() const { return _useBonusBank ? _bonusBankRequiredTierPoints : 0; }
    int TotalTiers() const { return TotalTrackTiers() + BonusBankTierCount(); }

    // The highest tier that is reached with so many points.
    int CalculateTier(int points) const;
    // From reaching a tier to reaching the next one; -1 after the last.
    int GetRequiredTierPoints(int tier) const;
    // All that it takes to reach a tier.
    int GetCumulativeRequiredPoints(int tier) const;

    bool AreTiersSkippable() const { return _skipTierCost.IsDefined(); }
    Currencies::CurrencyAmount GetTierSkipCost(int tier) const {
        return _skipTierCost.Multiply(GetRequiredTierPoints(tier));
    }

    const Rewards::ClaimMetaData& ClaimMetaData() const { return _claimMetaData; }
    // For all of its rewards; mostly none.
    const Rewards::IRewardGeneratorContext* RewardContext() const { return _rewardContext ? _rewardContext->GetContext() : nullptr; }
    PointsListeners GetPointsListeners() const;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

private:
    PointsListeners _pointsListeners;
    Currencies::CurrencyAmount _skipTierCost;  // of each point
    int _firstTierRequiredPoints = 0;          // come before those of all tiers
    std::vector<int> _requiredTrackTierPoints;
    bool _useBonusBank = true;
    int _bonusBankTiers = 0;
    int _bonusBankRequiredTierPoints = 0;
    Rewards::ClaimMetaData _claimMetaData;
    std::shared_ptr<Rewards::IRewardGeneratorContextProvider> _rewardContext;
};

// One row of rewards along the tiers: the free one, or one that is bought.
class BattlePassTrackDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<BattlePassTrackDefinition>& type);
    int Index() const { return _index; }  // the higher, the better
    const VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

private:
    int _index = 0;
    VisualPresets::VisualPresetBundle _visual;
};
class BattlePassTrackDefinitionTranslator
    : public Saving::DefinitionsTranslator<BattlePassTrackDefinition, BattlePassTrackDefinitionTranslator> {};

}  // namespace Orvo::Seasonality
