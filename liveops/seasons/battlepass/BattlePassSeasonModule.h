#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/stats/modifiers/ModifiableVariable.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/seasons/SeasonInstance.h"
#include "liveops/seasons/battlepass/BattlePassSaveData.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

namespace Orvo::Seasonality {

enum class BattlePassTierState { Locked = 0, Unclaimed = 1, Claimed = 2, NotPurchased = 3 };

enum class BattlePassClaimMode {
    Single = 0,
    UpToTier = 1,  // of one track
    UpToTierAllTracks = 2,
    All = 3,       // that was reached
    UponOpen = 4,  // the same, as soon as the player looks
    Auto = 5,      // the same, at once
};

struct BattlePassTrackRecord {
    static void Describe(Engine::TypeBuilder<BattlePassTrackRecord>& type);

    Engine::Ref<BattlePassTrackDefinition> TrackDefinition;
    bool UnlockedByDefault = false;
    Engine::Ref<UniversalOffers::ABaseOfferDefinitionProvider> TrackOffer;  // gives a BattlePassRewardInstance
    std::vector<std::shared_ptr<Rewards::ARewardPreset>> RewardTiers;       // one for each tier
    std::shared_ptr<Rewards::ARewardPreset> BonusBankReward;                // for each tier after those
};

// The player earns points while its season runs. They lift him from tier to tier, and each tier has a reward on every
// track: one that is free, and others that are bought. See docs/battlepass.md.
class BattlePassSeasonModule : public UniqueSeasonModule {
public:
    using Track = BattlePassTrackDefinition;
    struct TierChange {
        int Tier;
        int PreviousTier;
    };
    static void Describe(Engine::TypeBuilder<BattlePassSeasonModule>& type);

    const BattlePassSeasonTemplate& Template() const { return *_template; }
    const std::vector<BattlePassTrackRecord>& Tracks() const { return _tracks; }
    const std::vector<int>& PreviewTiers() const { return _previewTiers; }
    BattlePassClaimMode DefaultClaimMode() const { return _defaultClaimMode; }
    VisualPresets::VisualPresetDefinition* VisualBundle() const { return _visualBundle.Get(); }
    Modifiers::FloatModifiableVariable& PointsMultiplierVariable() { return _pointsMultiplier; }
    Unlockables::IRequirement* UnlockRequirement() const { return _unlockRequirement.get(); }
    bool IsBattlePassUnlocked() const { return !_unlockRequirement || _unlockRequirement->Evaluate(); }

    // Points. Those of its sources count while the season is on, the pass is unlocked and nobody has turned it off.
    int CurrentTier() const { return _currentTier; }
    int CumulativeProgressPoints() const { return Data().ProgressPoints(); }
    int ProgressPoints() const {
        return CumulativeProgressPoints() - Template().GetCumulativeRequiredPoints(_currentTier);
    }
    int RequiredPoints() const { return std::max(Template().GetRequiredTierPoints(_currentTier), 0); }
    bool IsAtHighestTier() const { return _currentTier >= Template().TotalTiers() - 1; }
    bool EarnsPoints = true;
    // Counts in any case.
    void AddProgressPoints(int points);

    // Tracks
    bool IsTrackUnlocked(Track* track) const;
    bool TryUnlockTrack(Track* track);
    bool IsAnyTrackPurchased() const;
    // None while none is.
    Track* GetHighestUnlockedTrack() const;
    UniversalOffers::IBaseOffer* TryGetTrackOffer(Track* track) const;

    // Rewards. They are made anew each time.
    BattlePassTierState GetRewardState(int tier, Track* track) const;
    int GetNumberOfUnclaimedRewards() const;
    bool HasUnclaimedRewards() const { return GetNumberOfUnclaimedRewards() > 0; }
    Rewards::Reward GetTierReward(int tier, Track* track) const;
    // What the player would still get of a track up to a tier.
    Rewards::Reward GetTierRewardsUpToTier(int tier, Track* track) const;
    // Without a track all are meant. The modes that claim all ignore the tier.
    bool TryClaimReward(BattlePassClaimMode mode, int tier = -1, Track* track = nullptr,
                        const Rewards::VisualSourcePosition& source = {});

    // The bonus bank pays for each tier after those of the tracks, as well as the best track does that the player has.
    int BonusTiersReached() const { return std::max(_currentTier - Template().TotalTrackTiers() + 1, 0); }
    bool IsBonusBankClaimable() const { return Data().TimesClaimedBonusBank() < BonusTiersReached(); }
    Rewards::Reward GetBonusTierReward() const;
    Rewards::Reward GetBonusBankReward() const;  // of all that are not paid yet
    bool TryClaimBonusBankReward(const Rewards::VisualSourcePosition& source = {});

    // Whoever sells a tier takes the price. Nothing is skipped where there is no further tier.
    Currencies::CurrencyAmount GetCurrentTierSkipCost() const { return Template().GetTierSkipCost(_currentTier); }
    bool CanSkipTier() const { return Template().AreTiersSkippable() && !IsAtHighestTier(); }
    bool TrySkipTier();

    bool HasSeen() const { return Data().HasSeen(); }
    void MarkAsSeen();

    // StateChanged comes after each of these, and after whatever else changes what is shown.
    Utils::SafeSignal<int, int> ProgressPointsChanged;  // all, and what came just now
    Utils::SafeSignal<const TierChange&> TierLevelUp;
    Utils::SafeSignal<int, Track*> TierRewardClaimed;  // as TryClaimReward was called
    Utils::SafeSignal<Track*> TrackUnlocked;

    void Initialize() override;
    void Terminate() override;
    void OnSeasonStateChanged(SeasonState) override { UpdateNotificationHolders(); }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Rewards::Reward Generate(const std::shared_ptr<Rewards::ARewardPreset>& preset) const;
    struct TierOfTrack {
        Track* track;
        int tier;
    };
    using Claims = std::vector<TierOfTrack>;

    BattlePassSeasonModuleSaveData& Data() const;
    const BattlePassTrackRecord* TryGetRecord(Track* track) const;
    bool IsTierClaimable(int tier, Track* track) const;
    void OnPointsEarned(int points);

    Claims FindClaims(BattlePassClaimMode mode, int tier, Track* track) const;
    Rewards::Reward GetReward(const Claims& claims) const;

    void OnChanged();
    void UpdateNotificationHolders();

    Engine::Ref<BattlePassSeasonTemplate> _template;
    std::vector<BattlePassTrackRecord> _tracks;
    std::vector<int> _previewTiers;  // those that the player sees from afar
    BattlePassClaimMode _defaultClaimMode = BattlePassClaimMode::Single;
    Engine::Ref<VisualPresets::VisualPresetDefinition> _visualBundle;
    Modifiers::FloatModifiableVariable _pointsMultiplier{1};
    std::shared_ptr<Unlockables::IRequirement> _unlockRequirement;
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> _newSeasonNotification;
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> _newRewardNotification;

    BattlePassSeasonTemplate::PointsListeners _sources;
    int _currentTier = 0;
};

// What the whole game hears of passes.
struct BattlePassTrackUnlockedEvent : Core::IEvent {
    std::string SeasonId, BpType, TrackId;
    std::string Source = "purchase";
};
struct BattlePassRewardClaimedEvent : Core::IEvent {
    std::string SeasonId, BpType;
    std::vector<BattlePassTrackDefinition*> BpTrack;
    int Tier = -1;
    Rewards::Reward Reward;  // empty when nothing could be claimed
    std::string ClaimType;   // the name of the mode
};
struct BattlePassTierSkippedEvent : Core::IEvent {
    std::string SeasonName, BpType;
    int TierOld = 0, TierNew = 0;
};
struct BattlePassBonusBankClaimedEvent : Core::IEvent {
    std::string SeasonName, BpType;
    Rewards::Reward Reward;
};

}  // namespace Orvo::Seasonality
