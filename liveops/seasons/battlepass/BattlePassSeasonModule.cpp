/*
 * Runs a battle pass within a season: it turns points into tiers and tiers into claimable rewards.
 * Points flow from the template's sources through OnPointsEarned to AddProgressPoints, which saves
 * the total and updates the cached current tier. FindClaims gathers tiers, TryClaim records and
 * gives their rewards, and OnChanged then updates badges and listeners; SendLeftovers handles the
 * end of the season. Giving a reward or dispatching an event can destroy the module, so such
 * methods keep a reference to it and test it before they use members again. ActiveBattlePass lets
 * others follow the active pass with a given ID.
 */
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "services/news/INewsFeed.h"
#include "services/news/Leftovers.h"

namespace Orvo::Seasonality {

using Core::AGame;
using Rewards::IGlobalRewardClaimer;
using Rewards::MultiRewardInstance;
using Rewards::Reward;

BattlePassSeasonModuleSaveData& BattlePassSeasonModule::Data() const {
    auto* data = GetOrCreateSaveData<BattlePassSeasonModuleSaveData>();
    if (!data) throw std::logic_error("A pass needs a season and an ID");
    return *data;
}

void BattlePassSeasonModule::Initialize() {
    // Comes first, because IsTierOpen compares with the cached tier, and both SaveUnknownRewards
    // and the points sources below rely on it.
    _currentTier = Template().CalculateTier(CumulativeProgressPoints());
    Data().RemoveUnclaimedRewards();  // this version may know them; SaveUnknownRewards saves the others again
    for (const auto& record : _tracks) {
        if (record.TrackDefinition) Data().BeginTrack(record.TrackDefinition.Get(), Template().TotalTrackTiers());
    }
    _sources = Template().GetPointsListeners();
    for (const auto& source : BattlePassSeasonTemplate::PointsListeners(_sources)) {
        // The listener is added before the source starts, because a source may report points while
        // it initialises, such as those for profile levels that the player already has.
        source->PointsEarned.AddListener({this, &BattlePassSeasonModule::OnPointsEarned});
        source->Initialize(*this);
    }
    if (_unlockRequirement) _unlockRequirement->AddFollower({this, &BattlePassSeasonModule::OnChanged}, _subscriptions);
    SaveUnknownRewards();
    // Waits for the SeasonalityManager, because only it can decide which of two passes with the same ID is shown.
    AGame::WhenService<SeasonalityManager>().Then([self = Engine::Ref<BattlePassSeasonModule>(this)](SeasonalityManager&) {
        // The module may be gone by the time the service is ready.
        if (self) self->UpdateNotificationHolders();
    });
}

void BattlePassSeasonModule::Terminate() {
    // The list is emptied before the sources are stopped, so a second call finds nothing to
    // terminate.
    for (const auto& source : std::exchange(_sources, {})) source->Terminate();
}

void BattlePassSeasonModule::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    if (_template) _template->PopulateDependencies(dependencies);
    // SendLeftovers posts to the news feed.
    dependencies.insert(typeid(News::INewsFeed));
}

void BattlePassSeasonModule::OnSeasonStateChanged(SeasonState state) {
    // Leftovers go first, so that the badges no longer count rewards that were just sent.
    if (state == SeasonState::Ended) SendLeftovers();
    UpdateNotificationHolders();
}

void BattlePassSeasonModule::SendLeftovers() {
    _currentTier = Template().CalculateTier(CumulativeProgressPoints());  // the season may have ended before this module was initialised
    SaveUnknownRewards();
    bool sendsAll = ParentSeason()->WasClosed() && IsBattlePassUnlocked() && ParentSeason()->Definition()->IsOpen();
    Claims claims;
    for (const auto& record : _tracks) {
        Track* track = record.TrackDefinition.Get();
        if (!track) continue;
        // A track bought within the last hour is paid out even if sendsAll is false. For a season
        // that ends at 12:00, a purchase at 11:20 counts and one at 10:50 doesn't.
        bool isSent = sendsAll || Data().IsTrackBoughtSince(track, ParentSeason()->EndDate() - std::chrono::hours(1));
        for (int tier = 0; tier < Template().TotalTrackTiers(); ++tier) {
            // A saved reward of an unclaimed tier is sent whatever sendsAll says, because the
            // player had reached the tier but this version couldn't hand the reward out.
            bool isSaved = !Data().IsClaimed(track, tier) && Data().GrantedReward(track, tier);
            if (isSaved || (isSent && IsTierOpen(tier, track))) claims.push_back({track, tier});
        }
    }
    // Built while the tiers are still unclaimed, because GetTierReward takes another path for
    // claimed ones.
    Reward reward = GetReward(claims);
    const std::string sender = ParentSeason()->IDText() + "_" + UniqueID();
    TryClaim(claims, [&] { return News::TrySendLeftovers(sender, reward, "Pass/Title"); });

    bool isBankSent = Data().GrantedReward(GetHighestUnlockedTrack(), BONUS_BANK) || (sendsAll && IsBonusBankClaimable());
    // The bank has a sender text of its own, which keeps it apart from the tier rewards. Its
    // counter moves up just if the sending succeeds.
    if (isBankSent && News::TrySendLeftovers(sender + "_bank", GetBonusBankReward(), "Pass/Title"))
        Data().SetTimesClaimedBonusBank(BonusTiersReached());
    Data().RemoveUnclaimedRewards();  // so that the bank isn't sent again if the clock is set back and the season ends twice
}

void BattlePassSeasonModule::SaveUnknownRewards() {
    Track* best = GetHighestUnlockedTrack();
    // The bank's reward is saved under the highest unlocked track, so without such a track there
    // is no key for it.
    if (!best || !IsBattlePassUnlocked() || !ParentSeason()->Definition()->IsOpen()) return;
    for (const auto& record : _tracks) {
        Track* track = record.TrackDefinition.Get();
        for (int tier = 0; track && tier < Template().TotalTrackTiers(); ++tier) {
            // IsTierOpen is used because GetRewardState reports an unknown tier as Locked.
            // GetTierReward goes through SavedOr, so a reward saved earlier isn't replaced by an
            // empty one.
            if (IsTierUnknown(tier, track) && IsTierOpen(tier, track)) Data().SetGrantedReward(track, tier, GetTierReward(tier, track));
        }
    }
    // If bonus tiers are waiting and the bank still can't be claimed, the cause is an unknown
    // reward, which is the other condition in IsBonusBankClaimable.
    bool isBankUnknown = Data().TimesClaimedBonusBank() < BonusTiersReached() && !IsBonusBankClaimable();
    if (isBankUnknown) Data().SetGrantedReward(best, BONUS_BANK, GetBonusBankReward());
}

void BattlePassSeasonModule::OnPointsEarned(int points) {
    SeasonState state = ParentSeason() ? ParentSeason()->CurrentState() : SeasonState::Undefined;
    bool isSeasonOn = state == SeasonState::InProgress || state == SeasonState::Overtime;
    if (!isSeasonOn || !EarnsPoints || !IsBattlePassUnlocked()) return;
    // Rounds up, so that a fraction of a point counts in the player's favour: 3 points at a factor
    // of 1.5 make 4.5 and add 5.
    AddProgressPoints(Utils::MathHelper::MultiplyAndRound(points, _pointsMultiplier, Utils::MathHelper::RoundingMode::Ceil));
}

void BattlePassSeasonModule::AddProgressPoints(int points) {
    constexpr std::int64_t maxPoints = std::numeric_limits<int>::max();
    // The sum is made in 64 bits and capped: 2,147,483,600 points plus 100 give 2,147,483,647
    // instead of overflowing an int.
    int total = static_cast<int>(std::min(maxPoints, std::int64_t(CumulativeProgressPoints()) + points));
    Data().SetProgressPoints(total);
    // The tier changes before the first dispatch, so listeners and the automatic claim already see
    // the new one. If the points cover several tiers, TierLevelUp is sent once, with the old and
    // the new tier.
    int previous = std::exchange(_currentTier, Template().CalculateTier(total));

    Engine::Ref<BattlePassSeasonModule> self(this);
    if (_currentTier > previous) TierLevelUp.Dispatch({_currentTier, previous});
    if (self && _currentTier > previous && _defaultClaimMode == BattlePassClaimMode::Auto) TryClaimReward(BattlePassClaimMode::Auto);
    if (self) ProgressPointsChanged.Dispatch(total, points);
    if (self) OnChanged();
}

bool BattlePassSeasonModule::TrySkipTier() {
    if (!CanSkipTier()) return false;
    // Filled in before the points are added, because _currentTier changes then and the module may
    // no longer exist when the event is announced.
    BattlePassTierSkippedEvent event{
        .SeasonName = ParentSeason()->ID()->ID(), .BpType = UniqueID(), .TierOld = _currentTier, .TierNew = _currentTier + 1};
    // Adds the points of a whole tier, so that progress within the tier is kept. More are needed if the points before the first tier are still
    // missing.
    int missing = Template().GetCumulativeRequiredPoints(_currentTier + 1) - CumulativeProgressPoints();
    // If a tier takes 100 points and 30 are already earned in it, 70 are missing; 100 are added,
    // and the 30 carry over. If 150 were missing, 150 would be added.
    AddProgressPoints(std::max(RequiredPoints(), missing));
    Core::Announce("A tier was skipped", event);
    return true;
}

const BattlePassTrackRecord* BattlePassSeasonModule::TryGetRecord(Track* track) const {
    auto found = std::ranges::find(_tracks, track, [](const auto& record) { return record.TrackDefinition.Get(); });
    return found == _tracks.end() ? nullptr : &*found;
}

bool BattlePassSeasonModule::IsTrackUnlocked(Track* track) const {
    auto* record = TryGetRecord(track);
    // A track counts as bought if the save says so, even without a record in this pass. A null
    // track is no special case here, so callers that need a track check for null themselves.
    return (record && record->UnlockedByDefault) || Data().IsTrackBought(track);
}

bool BattlePassSeasonModule::TryUnlockTrack(Track* track) {
    if (!track || IsTrackUnlocked(track)) return false;
    Data().SetTrackBought(track);
    // The event copies its texts before TrackUnlocked is dispatched, so it can still be announced
    // if a listener destroys the module.
    BattlePassTrackUnlockedEvent event{.SeasonId = ParentSeason()->IDText(), .BpType = UniqueID(), .TrackId = track->UniqueID()};

    Engine::Ref<BattlePassSeasonModule> self(this);
    TrackUnlocked.Dispatch(track);
    if (self && _defaultClaimMode == BattlePassClaimMode::Auto) TryClaimReward(BattlePassClaimMode::Auto);
    if (self) OnChanged();
    Core::Announce("A track was unlocked", event);
    return true;
}

bool BattlePassSeasonModule::IsAnyTrackPurchased() const {
    return std::ranges::any_of(_tracks,
                               [&](const auto& record) { return !record.UnlockedByDefault && IsTrackUnlocked(record.TrackDefinition.Get()); });
}

BattlePassTrackDefinition* BattlePassSeasonModule::GetHighestUnlockedTrack() const {
    Track* highest = nullptr;
    for (const auto& record : _tracks) {
        Track* track = record.TrackDefinition.Get();
        // The comparison is strict, so of two unlocked tracks with the same index, the first in
        // the list wins.
        if (track && IsTrackUnlocked(track) && (!highest || track->Index() > highest->Index())) highest = track;
    }
    return highest;
}

UniversalOffers::ABaseOfferDefinitionProvider* BattlePassSeasonModule::TrackOfferProvider(Track* track) const {
    auto* record = TryGetRecord(track);
    return record ? record->TrackOffer.Get() : nullptr;
}
UniversalOffers::IBaseOffer* BattlePassSeasonModule::TryGetTrackOffer(Track* track) const {
    auto* provider = TrackOfferProvider(track);
    return provider ? provider->GetCurrentBaseOffer() : nullptr;
}

bool BattlePassSeasonModule::IsTierUnknown(int tier, Track* track) const {
    auto* record = TryGetRecord(track);
    return record && tier >= 0 && tier < std::ssize(record->RewardTiers) && Rewards::IsUnknown(record->RewardTiers[tier]);
}

bool BattlePassSeasonModule::IsTierOpen(int tier, Track* track) const {
    return tier >= 0 && tier <= _currentTier && IsTrackUnlocked(track) && !Data().IsClaimed(track, tier);
}

BattlePassTierState BattlePassSeasonModule::GetRewardState(int tier, Track* track) const {
    // The order of the checks matters. A track that isn't unlocked reports NotPurchased for all
    // tiers, and a reached tier with an unknown reward reports Locked, so that it isn't offered
    // for claiming.
    if (!IsTrackUnlocked(track)) return BattlePassTierState::NotPurchased;
    if (tier > _currentTier) return BattlePassTierState::Locked;
    if (Data().IsClaimed(track, tier)) return BattlePassTierState::Claimed;
    return IsTierUnknown(tier, track) ? BattlePassTierState::Locked : BattlePassTierState::Unclaimed;
}

int BattlePassSeasonModule::GetNumberOfUnclaimedRewards() const {
    Claims claims = FindClaims(BattlePassClaimMode::All, -1, nullptr);
    // Leaves out tiers that an update added after the track began, though they can be claimed.
    return static_cast<int>(std::ranges::count_if(claims, [this](const TierOfTrack& claim) { return Data().HasTier(claim.track, claim.tier); }));
}

Reward BattlePassSeasonModule::Generate(const std::shared_ptr<Rewards::ARewardPreset>& preset, const Track* track, int tier) const {
    // The text differs by season, pass, track and tier, so that draws for different places don't
    // share a key.
    std::string location =
        fmt::format("{} {} {} {}", ParentSeason() ? ParentSeason()->IDText() : "", UniqueID(), track ? track->UniqueID() : "", tier);
    Reward reward = preset ? Rewards::DrawInAdvance(location, [&] { return preset->TryGenerateReward(true, Template().RewardContext()); }) : nullptr;
    // Callers dereference the result, so a missing preset or a failed draw gives an empty reward
    // and not null.
    return reward ? reward : std::make_shared<Rewards::EmptyRewardInstance>();
}

Reward BattlePassSeasonModule::SavedOr(const Reward& current, Track* track, int tier) const {
    Reward saved = Data().GrantedReward(track, tier);
    // The saved reward wins if this version knows all its parts, or if the current definition
    // gives nothing. If it still has unknown parts and the current reward isn't empty, the current
    // one is used.
    return saved && (!Rewards::HasUnknownParts(saved) || Rewards::RewardUtils::IsEmpty(current)) ? saved : current;
}

Reward BattlePassSeasonModule::GetTierReward(int tier, Track* track) const {
    bool isClaimed = Data().IsClaimed(track, tier);
    // A claimed tier shows what it really granted. If nothing was saved for it, the reward is
    // generated again below, but owned parts are kept, since the player may own them through this
    // very claim.
    Reward reward = isClaimed ? Data().GrantedReward(track, tier) : nullptr;
    if (!reward) {
        auto* record = TryGetRecord(track);
        bool hasReward = record && tier >= 0 && tier < std::ssize(record->RewardTiers);
        reward = Generate(hasReward ? record->RewardTiers[tier] : nullptr, track, tier);
        if (!isClaimed) reward = Rewards::WithoutOwnedParts(SavedOr(reward, track, tier));
    }
    Rewards::RewardUtils::SetClaimedState(*reward, isClaimed);
    return reward;
}

Reward BattlePassSeasonModule::GetReward(const Claims& claims) const {
    auto rewards = std::make_shared<MultiRewardInstance>();
    for (const auto& [track, tier] : claims) rewards->AddReward(GetTierReward(tier, track));
    return Rewards::StackRewards(rewards);
}

Reward BattlePassSeasonModule::GetTierRewardsUpToTier(int tier, Track* track) const {
    Claims claims;
    for (int i = 0; i <= tier; ++i) {
        // Checks neither whether the track is unlocked nor whether the tier is reached, because
        // BattlePassRewardInstance::Worth uses this to value a track that the player hasn't
        // bought.
        if (!Data().IsClaimed(track, i)) claims.push_back({track, i});
    }
    return GetReward(claims);
}

BattlePassSeasonModule::Claims BattlePassSeasonModule::FindClaims(BattlePassClaimMode mode, int tier, Track* track) const {
    // Single needs a track and gives at most one claim. The other modes can return tiers of
    // several tracks, grouped by track.
    if (mode == BattlePassClaimMode::Single) return track && IsTierClaimable(tier, track) ? Claims{{track, tier}} : Claims();
    bool isUpToTier = mode == BattlePassClaimMode::UpToTier || mode == BattlePassClaimMode::UpToTierAllTracks;
    // The tier argument matters just for the two UpToTier modes; the others go up to the current
    // tier. The cap leaves out bonus tiers: with 40 tiers and current tier 45, the last index is
    // 39. A tier of -1 in an UpToTier mode gives no claims.
    int last = std::min(isUpToTier ? tier : _currentTier, Template().TotalTrackTiers() - 1);
    Claims claims;
    for (const auto& record : _tracks) {
        Track* candidate = record.TrackDefinition.Get();
        // UpToTier keeps to the given track, or takes all tracks if it is null. UpToTierAllTracks
        // ignores the argument.
        if (!candidate || (mode == BattlePassClaimMode::UpToTier && track && track != candidate)) continue;
        for (int i = 0; i <= last; ++i) {
            if (IsTierClaimable(i, candidate)) claims.push_back({candidate, i});
        }
    }
    return claims;
}

// Most rewards of a pass have no counter on its page. So a window shows them, unless designers have chosen something else.
static bool TryGive(const Reward& reward, const BattlePassSeasonTemplate& pass, const Rewards::VisualSourcePosition& source) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    Rewards::ClaimMetaData metaData = pass.ClaimMetaData() ? FlyingInFrom(source, pass.ClaimMetaData()) : Rewards::FittingClaimWindow(reward);
    return claimer && claimer->TryClaim(reward, std::move(metaData));
}

bool BattlePassSeasonModule::TryClaim(const Claims& claims, Engine::FunctionRef<bool()> give) {
    std::vector<Rewards::RewardLadder::Step> steps;
    for (const auto& [track, tier] : claims) {
        // Recorded before the claim, because GetTierReward reads this entry as soon as the tier
        // counts as claimed.
        Data().SetGrantedReward(track, tier, GetTierReward(tier, track));
        steps.push_back({&Data().Ladder(track), tier});
    }
    Engine::Ref<BattlePassSeasonModuleSaveData> data(&Data());  // may outlive this module if `give` refreshes the seasons
    if (Rewards::RewardLadder::TryClaim(steps, give)) return true;
    for (const auto& [track, tier] : claims) {
        // Nothing was given, so the records are cleared; GrantedReward then returns null for these
        // tiers again.
        if (data) data->SetGrantedReward(track, tier, nullptr);
    }
    return false;
}

bool BattlePassSeasonModule::TryClaimReward(BattlePassClaimMode mode, int tier, Track* track, const Rewards::VisualSourcePosition& source) {
    if (tier > _currentTier || (track && !IsTrackUnlocked(track))) return false;
    Claims claims = FindClaims(mode, tier, track);
    // Built before TryClaim, while the tiers are unclaimed, so that it matches the rewards that
    // TryClaim records tier by tier.
    Reward reward = GetReward(claims);
    Engine::Ref<BattlePassSeasonModule> self(this);
    bool isClaimed = TryClaim(claims, [&] { return TryGive(reward, Template(), source); });
    // If the claim destroyed the module, its members are out of reach, so neither the event nor
    // the update below can follow.
    if (!self) return isClaimed;

    BattlePassRewardClaimedEvent event{.SeasonId = ParentSeason()->IDText(), .BpType = UniqueID()};
    if (track && mode == BattlePassClaimMode::Single) event.BpTrack.push_back(track);
    for (const auto& claim : claims) {
        // Claims of one track stand next to each other, so comparing with the last entry is enough
        // to list each track once.
        if (event.BpTrack.empty() || event.BpTrack.back() != claim.track) event.BpTrack.push_back(claim.track);
    }
    event.Tier = tier;
    // A failed claim is announced as well, with an empty reward.
    event.Reward = isClaimed ? reward : std::make_shared<MultiRewardInstance>();
    event.ClaimType = Engine::EnumText(mode);
    if (isClaimed) TierRewardClaimed.Dispatch(tier, track);
    if (self) OnChanged();
    Core::Announce("Rewards of a pass were taken", event);
    return isClaimed;
}

bool BattlePassSeasonModule::IsBonusBankClaimable() const {
    auto* record = TryGetRecord(GetHighestUnlockedTrack());
    // An unknown bonus reward can't be claimed now; SaveUnknownRewards stores it instead.
    return Data().TimesClaimedBonusBank() < BonusTiersReached() && !(record && Rewards::IsUnknown(record->BonusBankReward));
}

Reward BattlePassSeasonModule::GetBonusTierReward(Track* track) const {
    auto* record = TryGetRecord(track);
    // Bonus draws are numbered after the normal tiers. With 40 tiers, indices 0 to 39, and 3 banks
    // claimed so far, the number is 43, so it never equals that of a normal tier.
    return Generate(record ? record->BonusBankReward : nullptr, track, Template().TotalTrackTiers() + Data().TimesClaimedBonusBank());
}

Reward BattlePassSeasonModule::GetBonusBankReward() const {
    auto rewards = std::make_shared<MultiRewardInstance>();
    Reward tierReward = GetBonusTierReward();
    // If 2 bonus tiers are claimed and 5 are reached, the bank holds 3 copies of the same reward,
    // which are then stacked.
    for (int tier = Data().TimesClaimedBonusBank(); tier < BonusTiersReached(); ++tier) rewards->AddReward(tierReward->GetCopy());
    return SavedOr(Rewards::StackRewards(rewards), GetHighestUnlockedTrack(), BONUS_BANK);
}

bool BattlePassSeasonModule::TryClaimBonusBankReward(const Rewards::VisualSourcePosition& source) {
    if (!IsBonusBankClaimable()) return false;
    // The reward must be read before the counter is raised below, since the bank would count as
    // empty afterwards.
    BattlePassBonusBankClaimedEvent event{.SeasonName = ParentSeason()->ID()->ID(), .BpType = UniqueID(), .Reward = GetBonusBankReward()};

    Engine::Ref<BattlePassSeasonModule> self(this);
    int claimedBefore = Data().TimesClaimedBonusBank();
    // The counter is raised before the reward is given, so that code which runs during the giving
    // already finds the bank empty. It is set back if the giving fails.
    Data().SetTimesClaimedBonusBank(BonusTiersReached());
    bool isClaimed = TryGive(event.Reward, Template(), source);
    if (self && !isClaimed) Data().SetTimesClaimedBonusBank(claimedBefore);
    if (self) OnChanged();
    if (isClaimed) Core::Announce("The bonus bank was emptied", event);
    return isClaimed;
}

void BattlePassSeasonModule::MarkAsSeen() {
    // Returns early so that repeated visits neither change the save nor notify listeners.
    if (HasSeen()) return;
    Data().SetHasSeen(true);
    OnChanged();
}

void BattlePassSeasonModule::OnChanged() {
    // Listeners come last, so they find saved rewards and badges up to date, and nothing here
    // touches the module after they have run.
    SaveUnknownRewards();
    UpdateNotificationHolders();
    DispatchStateChanged();
}

// A run in overtime shares its badges with the next run. The badges show the state of the pass that the player can open.
void BattlePassSeasonModule::UpdateNotificationHolders() {
    auto* seasons = AGame::Service<SeasonalityManager>();
    if (!seasons) return;
    auto* module = seasons->TryGetActiveUniqueModule<BattlePassSeasonModule>(ID());
    // The module may be null, and isOpen is then false; both lines below test isOpen first, so
    // they don't dereference it.
    bool isOpen = module && module->IsBattlePassUnlocked();
    if (_newRewardNotification) _newRewardNotification->SetOwnNotificationEnabled(isOpen && module->HasUnclaimedRewards());
    if (_newSeasonNotification) _newSeasonNotification->SetOwnNotificationEnabled(isOpen && !module->HasSeen());
}

BattlePassSeasonModule* ActiveBattlePass::Find(const SeasonModuleID* id) { return SeasonalityManager::FindActive<BattlePassSeasonModule>(id); }

void ActiveBattlePass::SetID(SeasonModuleID* id) {
    // Both sets of subscriptions end before the ID changes, so events of the former pass can't
    // arrive under the new ID. With a null ID nothing is subscribed again.
    _seasonSubscriptions.End();
    _passSubscriptions.End();
    _id = id;
    if (id) _seasonSubscriptions.WhenService<SeasonalityManager>({this, &ActiveBattlePass::OnSeasonality});
}

void ActiveBattlePass::OnSeasonality(SeasonalityManager& seasons) {
    _seasonSubscriptions.Listen(seasons.SeasonStateChanged, {this, &ActiveBattlePass::OnSeasonStateChanged});
    _seasonSubscriptions.Listen(seasons.SeasonsRefreshed, {this, &ActiveBattlePass::Listen});
    Listen();
}

void ActiveBattlePass::Listen() {
    // A refresh can replace the module, so the old subscription is dropped and the pass is looked
    // up again. Changed is sent even if no pass is active, so that dependants notice its absence.
    _passSubscriptions.End();
    if (auto* pass = Get()) _passSubscriptions.Listen(pass->StateChanged, {this, &ActiveBattlePass::OnPassChanged});
    Changed.Dispatch();
}

void BattlePassTrackRecord::Describe(Engine::TypeBuilder<BattlePassTrackRecord>& type) {
    using Self = BattlePassTrackRecord;
    type.Both<&Self::TrackDefinition, &Self::UnlockedByDefault, &Self::TrackOffer>();
    type.Both("tiers", &Self::RewardTiers);
    type.Both<&Self::BonusBankReward>();
}
void BattlePassSeasonModule::Describe(Engine::TypeBuilder<BattlePassSeasonModule>& type) {
    using Self = BattlePassSeasonModule;
    type.SaveName("BattlePassSeasonModule").Base<UniqueSeasonModule>();
    type.Both<&Self::_template>().field.Needed();
    type.Both<&Self::_tracks>();
    // The data says "highlightTiers" where the code says _previewTiers, so the text here must stay
    // the same if the member is renamed.
    type.Both("highlightTiers", &Self::_previewTiers).AtLeast(1);
    type.Both<&Self::_defaultClaimMode, &Self::_visualBundle, &Self::_unlockRequirement>();
    type.Fields<&Self::_pointsMultiplier, &Self::_newSeasonNotification, &Self::_newRewardNotification>();
}

}  // namespace Orvo::Seasonality
