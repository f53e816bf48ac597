#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/stats/modifiers/ModifiableVariable.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/Fwd.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/seasons/SeasonInstance.h"
#include "liveops/seasons/battlepass/BattlePassSaveData.h"

namespace Orvo::Seasonality {

class SeasonalityManager;

enum class BattlePassTierState { Locked = 0, Unclaimed = 1, Claimed = 2, NotPurchased = 3 };

enum class BattlePassClaimMode {
    Single = 0,
    UpToTier = 1,  // claims the given tier and all earlier ones, on one track
    UpToTierAllTracks = 2,
    All = 3,       // claims all reached rewards
    UponOpen = 4,  // claims all reached rewards when the player opens the pass
    Auto = 5,      // claims each reward as soon as it is available
};

struct BattlePassTrackRecord {
    static void Describe(Engine::TypeBuilder<BattlePassTrackRecord>& type);

    Engine::Ref<BattlePassTrackDefinition> TrackDefinition;
    bool UnlockedByDefault = false;
    Engine::Ref<UniversalOffers::ABaseOfferDefinitionProvider> TrackOffer;  // grants a BattlePassRewardInstance
    std::vector<std::shared_ptr<Rewards::ARewardPreset>> RewardTiers;       // the reward of each tier
    std::shared_ptr<Rewards::ARewardPreset> BonusBankReward;                // the reward for each tier of the bonus bank
};

// The player earns points while the season runs. Points unlock tiers, and each tier has a reward on every track. One track is free, the others are
// sold. See docs/battlepass.md.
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

    // Points. Sources add points only if the season has started, the pass is unlocked and EarnsPoints is true.
    int CurrentTier() const { return _currentTier; }
    int CumulativeProgressPoints() const { return Data().ProgressPoints(); }
    int ProgressPoints() const { return CumulativeProgressPoints() - Template().GetCumulativeRequiredPoints(_currentTier); }
    int RequiredPoints() const { return std::max(Template().GetRequiredTierPoints(_currentTier), 0); }
    // True if only bonus tiers are left.
    bool HasAllTrackTiers() const { return _currentTier >= Template().TotalTrackTiers() - 1; }
    bool IsAtHighestTier() const { return _currentTier >= Template().TotalTiers() - 1; }
    bool EarnsPoints = true;
    // Adds points even if the season hasn't started, the pass is locked or EarnsPoints is false.
    void AddProgressPoints(int points);

    // Tracks. Each has one reward for each tier.
    bool IsTrackUnlocked(Track* track) const;
    bool TryUnlockTrack(Track* track);
    bool IsAnyTrackPurchased() const;
    // Returns the best unlocked track, or null if no track is unlocked.
    Track* GetHighestUnlockedTrack() const;
    // Returns null if the track isn't sold.
    UniversalOffers::ABaseOfferDefinitionProvider* TrackOfferProvider(Track* track) const;
    UniversalOffers::IBaseOffer* TryGetTrackOffer(Track* track) const;

    // Rewards. Each call creates new reward instances. Random rewards are the same in each call, so that players get what they have seen.
    BattlePassTierState GetRewardState(int tier, Track* track) const;
    int GetNumberOfUnclaimedRewards() const;
    // Includes the bonus bank, whose rewards are lost at the end of the season, too.
    bool HasUnclaimedRewards() const { return GetNumberOfUnclaimedRewards() > 0 || IsBonusBankClaimable(); }
    // Returns the reward that the tier has granted, or if it isn't claimed, what it would grant now. That leaves out what the player already owns.
    Rewards::Reward GetTierReward(int tier, Track* track) const;
    // Returns the unclaimed rewards of the track up to and including tier, even if the track isn't unlocked.
    Rewards::Reward GetTierRewardsUpToTier(int tier, Track* track) const;
    // Claims the rewards that mode selects. UpToTier claims from all tracks if track is null. All, UponOpen and Auto ignore the tier.
    bool TryClaimReward(BattlePassClaimMode mode, int tier = -1, Track* track = nullptr, const Rewards::VisualSourcePosition& source = {});

    // The bonus bank has a reward for each tier after the last tier of the tracks. The highest unlocked track defines the reward.
    int BonusTiersReached() const { return std::max(_currentTier - Template().TotalTrackTiers() + 1, 0); }
    bool IsBonusBankClaimable() const;
    Rewards::Reward GetBonusTierReward() const { return GetBonusTierReward(GetHighestUnlockedTrack()); }
    Rewards::Reward GetBonusTierReward(Track* track) const;  // the reward if track is the highest unlocked track
    Rewards::Reward GetBonusBankReward() const;              // the sum of the rewards for all reached bonus tiers that aren't claimed yet
    bool TryClaimBonusBankReward(const Rewards::VisualSourcePosition& source = {});

    // The following functions are for buying the next tier. TrySkipTier doesn't take the price, so the caller must. It does nothing if there is no
    // further tier.
    Currencies::CurrencyAmount GetCurrentTierSkipCost() const { return Template().GetTierSkipCost(_currentTier); }
    bool CanSkipTier() const { return Template().AreTiersSkippable() && !IsAtHighestTier(); }
    bool TrySkipTier();

    bool HasSeen() const { return Data().HasSeen(); }
    void MarkAsSeen();

    // StateChanged is sent after each of these signals, and after all other changes that views show.
    Utils::SafeSignal<int, int> ProgressPointsChanged;  // total points, added points
    Utils::SafeSignal<const TierChange&> TierLevelUp;
    Utils::SafeSignal<int, Track*> TierRewardClaimed;  // the tier and the track that were passed to TryClaimReward
    Utils::SafeSignal<Track*> TrackUnlocked;

    void Initialize() override;
    void Terminate() override;
    void OnSeasonStateChanged(SeasonState state) override;
    // Sends the rewards of tracks that were bought in the last hour of the season, because the player had little time to claim them. Also sends those
    // that the game didn't know before the end. If the season was closed during this run, sends all reached rewards.
    void SendLeftovers() override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    // Saves the reached rewards that this version of the game doesn't know, so that SendLeftovers of a newer version can send them.
    void SaveUnknownRewards();
    static constexpr int BONUS_BANK = -1;  // the tier under which the reward of the bonus bank is saved
    // Returns the reward that SaveUnknownRewards has saved, or `current` if nothing is saved. If the saved reward is still unknown, it may be misspelt.
    // Then also returns `current`, unless that is empty.
    Rewards::Reward SavedOr(const Rewards::Reward& current, Track* track, int tier) const;
    Rewards::Reward Generate(const std::shared_ptr<Rewards::ARewardPreset>& preset, const Track* track, int tier) const;
    struct TierOfTrack {
        Track* track;
        int tier;
    };
    using Claims = std::vector<TierOfTrack>;

    BattlePassSeasonModuleSaveData& Data() const;
    const BattlePassTrackRecord* TryGetRecord(Track* track) const;
    // Returns true if this version of the game doesn't know the reward. The tier then stays locked until an update.
    bool IsTierUnknown(int tier, Track* track) const;
    bool IsTierOpen(int tier, Track* track) const;  // true if the player has reached the tier, but not claimed it
    bool IsTierClaimable(int tier, Track* track) const { return IsTierOpen(tier, track) && !IsTierUnknown(tier, track); }
    void OnPointsEarned(int points);

    Claims FindClaims(BattlePassClaimMode mode, int tier, Track* track) const;
    Rewards::Reward GetReward(const Claims& claims) const;
    // Marks the tiers as claimed, saves what each of them grants, and calls `give`, which grants their reward. If `give` fails, changes nothing.
    bool TryClaim(const Claims& claims, Engine::FunctionRef<bool()> give);

    void OnChanged();
    void UpdateNotificationHolders();

    Engine::Ref<BattlePassSeasonTemplate> _template;                      // the tiers and the sources of points
    std::vector<BattlePassTrackRecord> _tracks;                           // the tracks with the rewards of each tier
    std::vector<int> _previewTiers;                                       // the tiers that the list previews before they are reached
    BattlePassClaimMode _defaultClaimMode = BattlePassClaimMode::Single;  // which rewards a claim includes, or when they are claimed automatically
    Engine::Ref<VisualPresets::VisualPresetDefinition> _visualBundle;     // the name and look of the pass
    Modifiers::FloatModifiableVariable _pointsMultiplier{1};              // multiplies the points from all sources
    std::shared_ptr<Unlockables::IRequirement> _unlockRequirement;        // the pass is only available while this is met
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> _newSeasonNotification;  // the badge for a pass that the player hasn't seen
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> _newRewardNotification;  // the badge for unclaimed rewards

    BattlePassSeasonTemplate::PointsListeners _sources;
    int _currentTier = 0;
};

// Finds the currently active battle pass with one module ID, in whichever run, and notifies of its changes.
class ActiveBattlePass : public Engine::Tracked {
public:
    // Starts sending Changed for the pass with this ID. If id is null, stops. May be called before the SeasonalityManager exists.
    void SetID(SeasonModuleID* id);
    // Returns the active pass with this ID, or null if there is none. Works without SetID.
    static BattlePassSeasonModule* Find(const SeasonModuleID* id);
    BattlePassSeasonModule* Get() const { return Find(_id.Get()); }
    // Sent when another pass is active, or when something that the pass shows has changed.
    Utils::SafeSignal<> Changed;

private:
    void OnSeasonality(SeasonalityManager& seasons);
    void OnSeasonStateChanged(SeasonInstance&, SeasonState) { Listen(); }
    void OnPassChanged(SeasonInstance*, ASeasonModule&) { Changed.Dispatch(); }
    void Listen();

    Engine::Ref<SeasonModuleID> _id;
    Core::Subscriptions _seasonSubscriptions, _passSubscriptions;
};

// Global events about battle passes.
struct BattlePassTrackUnlockedEvent : Core::IEvent {
    std::string SeasonId, BpType, TrackId;
    std::string Source = "purchase";
};
struct BattlePassRewardClaimedEvent : Core::IEvent {
    std::string SeasonId, BpType;
    std::vector<BattlePassTrackDefinition*> BpTrack;
    int Tier = -1;
    Rewards::Reward Reward;  // the claimed reward; empty if the claim failed
    std::string ClaimType;   // the name of the BattlePassClaimMode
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
