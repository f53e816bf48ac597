/*
 * Offers packs that belong to single stages, remembers which stages were seen or bought, and lists
 * the offers in a tab. The config yields entries for a range of stages, and the manager turns them
 * into lasting offer objects, leaving out stages that are already bought. A purchase is first
 * recorded in the save data, and only the later OfferPurchased signal refreshes the notification
 * and the tab. Seen stages are recorded as their cells are filled. Configured stage numbers start
 * at 1, while the code works with indices that start at 0.
 */
#include "liveops/shop/StageOffers.h"

#include <charconv>

#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/offers/OfferManager.h"

namespace Entities::Shop {

using Orvo::Core::AGame;
using Orvo::UniversalOffers::OfferManager;
using Orvo::View::SetToggle;
using WorldProgress::WorldManager;

void RotatingStageOfferConfig::AddOffers(int minStageIndex, int maxStageIndex, StageOfferEntries& offers) const {
    // Also prevents a remainder by zero in the loop.
    if (RotatingOffers.empty()) return;
    // A ToStageNumber of 0 means that the series has no end of its own.
    int last = ToStageNumber > 0 ? std::min(ToStageNumber - 1, maxStageIndex) : maxStageIndex;
    // In 64 bits, adding EveryXStages can't overflow when the last stage is close to the largest
    // int.
    std::int64_t stage = FromStageNumber - 1;
    // Counts from the start of the series, not from minStageIndex, so a stage gets the same offer
    // whatever range is asked for. With two offers, FromStageNumber 3, ToStageNumber 10 and
    // EveryXStages 3, the indices are 2, 5 and 8, so stages 3, 6 and 9 get the first, second and
    // first offer. If the range begins at index 5, stage 6 still gets the second. An empty slot
    // leaves its stage without an offer but still takes its turn.
    for (std::size_t index = 0; stage <= last; ++index, stage += EveryXStages) {
        const auto& offer = RotatingOffers[index % RotatingOffers.size()];
        if (stage >= minStageIndex && offer) offers.push_back({static_cast<int>(stage) + 1, offer});
    }
}

// Both limits are inclusive. The fixed entries come first, then each series in turn, so a stage
// can occur more than once and the whole list isn't sorted by stage.
StageOfferEntries StageOffersConfig::GetOffersUpToStage(int minStageIndex, int maxStageIndex) const {
    StageOfferEntries offers;
    for (const StageOfferEntry& entry : _stageSpecificOffers) {
        if (entry.OfferDefinitionProvider && entry.StageIndex() >= minStageIndex && entry.StageIndex() <= maxStageIndex) offers.push_back(entry);
    }
    for (const RotatingStageOfferConfig& series : _rotatingOfferConfigs) series.AddOffers(minStageIndex, maxStageIndex, offers);
    return offers;
}

bool StageOffer::IsUnlocked() const { return _manager && _stageIndex <= _manager->HighestUnlockedStage(); }
// IsUnlocked must come first, because it also makes sure that there is a manager. Purchases are
// stored by stage, so buying one offer closes the other offers of its stage too.
bool StageOffer::IsOpen() const { return IsUnlocked() && !_manager->IsOfferPurchased(_stageIndex); }
void StageOffer::RecordPurchase(int count) {
    // A count of 0 takes the purchase back.
    if (_manager) _manager->SetOfferPurchased(_stageIndex, count > 0);
}

StageOffersManager::Offers StageOffersManager::GetOffersForStage(int minStageIndex, int maxStageIndex) {
    Offers offers;
    for (const StageOfferEntry& entry : _stageOffersConfig->GetOffersUpToStage(minStageIndex, maxStageIndex)) {
        if (IsOfferPurchased(entry.StageIndex())) continue;
        // The key holds the stage and the offer, so repeated calls return the same object for the
        // same pair. The manager owns the objects, and callers only get plain pointers to them.
        auto& offer = _offers[{entry.StageIndex(), entry.OfferDefinitionProvider.Id()}];
        if (!offer) offer = std::make_unique<StageOffer>(*this, entry);
        offers.push_back(offer.get());
    }
    return offers;
}

// Returns the highest unlocked stage of the normal mode, even if the player has selected another mode.
int StageOffersManager::HighestUnlockedStage() const {
    auto* world = AGame::Service<WorldManager>();
    // With -1, no stage counts as unlocked, and a range from 0 to this value is empty.
    return world ? world->GetHighestUnlockedStageIndex(Level::StageDiffMode::Normal) : -1;
}

// Doesn't notify listeners, because the purchase is still running. OnOfferPurchased does that later.
void StageOffersManager::SetOfferPurchased(int stageIndex, bool isPurchased) {
    if (isPurchased) Data().PurchasedStages.insert(stageIndex);
    else Data().PurchasedStages.erase(stageIndex);
    Data().SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    // Leaves a note for OnOfferPurchased that a stage offer was involved. Taking a purchase back
    // clears it.
    _wasBought = isPurchased;
}

// A store purchase from before a restart has no offer object, so finds its stage by the place of sale.
void StageOffersManager::OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
    // If there is an offer object, the stage stays empty and the loop below does nothing, because
    // RecordPurchase is the way such an offer is recorded.
    std::optional<int> stage = purchase.Offer ? std::nullopt : TryGetStageIndexFromLocationId(purchase.LocationID);
    for (const StageOfferEntry& entry : stage ? _stageOffersConfig->GetOffersUpToStage(*stage, *stage) : StageOfferEntries()) {
        // The place of sale alone isn't enough: the stage is marked only if one of its configured
        // offers contains the purchased one.
        if (entry.OfferDefinitionProvider->TryGetOffer(purchase.OfferID)) SetOfferPurchased(*stage, true);
    }
    // The signal can also come from offers that have nothing to do with stages, so a refresh
    // follows only if a stage purchase was noted. Clearing the note keeps the next unrelated
    // purchase from causing another.
    if (std::exchange(_wasBought, false)) Refresh();
}

void StageOffersManager::SetHaveSeenOffer(int stageIndex) {
    // A stage that is already in the set causes no saving and no new count.
    if (!Data().SeenStages.insert(stageIndex).second) return;
    Data().SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    // Updates only the count. Refresh would also make the tab set its items again, while SetData
    // is still filling the cell that called this.
    UpdateNotification();
}

void StageOffersManager::ResetAll() {
    Data().SeenStages.clear();
    Data().PurchasedStages.clear();
    Data().SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    // The offer objects can stay, because they read their purchase state from the save data.
    Refresh();
}

std::string StageOffersManager::GetStageOfferLocationId(std::string_view baseLocationId, int stageIndex) {
    // Pads the index to two digits: "Shop" and 4 give "Shop_Stage04", and 120 gives
    // "Shop_Stage120". TryGetStageIndexFromLocationId reads this format back, so the two must
    // change together.
    return fmt::format("{}_Stage{:02}", baseLocationId, stageIndex);
}

std::optional<int> StageOffersManager::TryGetStageIndexFromLocationId(std::string_view locationId) {
    static constexpr std::string_view stageMarker = "_Stage";
    // Takes the first marker, so the base ID must not contain "_Stage" itself.
    std::size_t markerPosition = locationId.find(stageMarker);
    if (markerPosition == std::string_view::npos || markerPosition == 0) return std::nullopt;
    std::string_view number = locationId.substr(markerPosition + stageMarker.size());
    int stage = -1;
    auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), stage);
    // The rest must be a number to its very end: "Shop_Stage04" gives 4, while "Shop_Stage4b"
    // gives nothing.
    return error == std::errc() && end == number.data() + number.size() && stage >= 0 ? std::optional(stage) : std::nullopt;
}

void StageOffersManager::UpdateNotification() {
    if (!_unseenNotification) return;
    auto isNew = [this](const auto& offer) { return !HaveSeenOffer(offer->StageIndex()) && offer->IsAvailable(); };
    // Counts offers, not stages, so two available offers of one unseen stage add 2.
    _unseenNotification->SetOwnNotificationsCount(static_cast<int>(std::ranges::count_if(GetOffersForStage(0, HighestUnlockedStage()), isNew)));
}

void StageOffersManager::Refresh() {
    UpdateNotification();
    OnStageOffersChanged.Dispatch();
}

Engine::Task<> StageOffersManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    _data->Replaced.AddListener({this, &StageOffersManager::Refresh});
    // Both services are used without a null check, so they must exist before this routine runs.
    AGame::Service<WorldManager>()->WorldProgressChangedSignal.AddListener({this, &StageOffersManager::Refresh});
    AGame::Service<OfferManager>()->OfferPurchased.AddListener({this, &StageOffersManager::OnOfferPurchased});
    // Sets the first count, since the signals above only report later changes.
    UpdateNotification();
    co_return;
}

void StageOfferScrollCellView::SetData(const Engine::Ref<StageOffer>& offer) {
    auto* world = AGame::Service<WorldManager>();
    auto* packs = AGame::Service<StageOffersManager>();
    if (!offer || !world || !packs) return;
    if (_stageDisplay) _stageDisplay->SetStage(world->GetStageInstance(offer->StageIndex()), Level::StageDiffMode::Normal);
    // Puts the stage into the place of sale, from which OnOfferPurchased can find it again.
    if (_offerDisplay) _offerDisplay->SetLocationID(StageOffersManager::GetStageOfferLocationId(_locationId, offer->StageIndex()));
    if (_offerController) _offerController->SetOffer(offer.Get());
    SetToggle(_isUnlockedToggle, offer->IsUnlocked());
    // Must be read before the stage is marked as seen below, or the mark for new offers would
    // never show. Locked previews aren't marked, so they still count as new once they are
    // unlocked.
    SetToggle(_notificationToggle, offer->IsUnlocked() && !packs->HaveSeenOffer(offer->StageIndex()));
    if (offer->IsUnlocked()) packs->SetHaveSeenOffer(offer->StageIndex());
}

void StageOffersTabViewController::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* packs = AGame::Service<StageOffersManager>())
        ListenWhileShown(packs->OnStageOffersChanged, {this, &StageOffersTabViewController::UpdateOffers});
    UpdateOffers();
}

void StageOffersTabViewController::UpdateOffers() {
    static constexpr int FurthestPreview = 11;
    auto* packs = AGame::Service<StageOffersManager>();
    if (!packs || !_scrollerController) return;
    int highest = packs->HighestUnlockedStage();
    auto offers = packs->GetOffersForStage(0, highest);
    // Taken before the previews are appended, so it points at the last unlocked offer, or at 0 if
    // there is none.
    int lastUnlocked = std::max<int>(std::ssize(offers) - 1, 0);
    // If the highest index is 4, this covers the indices 5 to 15.
    auto futureOffers = packs->GetOffersForStage(highest + 1, highest + FurthestPreview);
    // The minimum is needed because resize would otherwise fill a short list with null pointers.
    futureOffers.resize(std::min<std::size_t>(futureOffers.size(), _numberOfUnavailableOffersToShow));
    offers.insert(offers.end(), futureOffers.begin(), futureOffers.end());
    SetToggle(_anyOfferToggle, !offers.empty());
    bool wasFilled = !_scrollerController->Items().empty();
    // Only the first filling jumps to the last unlocked offer. Later updates keep the player's
    // place in the list.
    _scrollerController->SetItems(offers, wasFilled ? _scrollerController->CurrentIndex() : lastUnlocked);
}

void StageOfferEntry::Describe(Engine::TypeBuilder<StageOfferEntry>& type) {
    type.Field<&StageOfferEntry::StageNumber>().AtLeast(1);
    type.Field("offer", &StageOfferEntry::OfferDefinitionProvider).Needed();
}
void RotatingStageOfferConfig::Describe(Engine::TypeBuilder<RotatingStageOfferConfig>& type) {
    type.Field<&RotatingStageOfferConfig::FromStageNumber>().AtLeast(1);
    type.Field<&RotatingStageOfferConfig::ToStageNumber>().AtLeast(0);
    // With a step of 0, the loop in AddOffers would never end.
    type.Field<&RotatingStageOfferConfig::EveryXStages>().AtLeast(1);
    type.Field<&RotatingStageOfferConfig::RotatingOffers>();
}
void StageOffersConfig::Describe(Engine::TypeBuilder<StageOffersConfig>& type) {
    type.Fields<&StageOffersConfig::_stageSpecificOffers, &StageOffersConfig::_rotatingOfferConfigs>();
}
void StageOffersSaveData::Describe(Engine::TypeBuilder<StageOffersSaveData>& type) {
    type.Saved("SeenStages", &StageOffersSaveData::SeenStages);
    type.Saved("PurchasedStages", &StageOffersSaveData::PurchasedStages);
}
void StageOffersManager::Describe(Engine::TypeBuilder<StageOffersManager>& type) {
    type.Base<ABaseServiceManager>();
    // GetOffersForStage uses the config without a null check.
    type.Field("config", &StageOffersManager::_stageOffersConfig).Needed();
    type.Field<&StageOffersManager::_data>().Needed();
    type.Field<&StageOffersManager::_unseenNotification>();
}
void StageOfferScrollCellView::Describe(Engine::TypeBuilder<StageOfferScrollCellView>& type) {
    using Self = StageOfferScrollCellView;
    type.Base<AOfferScrollCellView>();
    type.Fields<&Self::_stageDisplay, &Self::_notificationToggle, &Self::_isUnlockedToggle, &Self::_offerDisplay>();
    type.Field("stageOffer", &Self::_offerController);
    type.Field<&Self::_locationId>();
}
void StageOffersTabViewController::Describe(Engine::TypeBuilder<StageOffersTabViewController>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&StageOffersTabViewController::_scrollerController, &StageOffersTabViewController::_anyOfferToggle>();
    type.Field<&StageOffersTabViewController::_numberOfUnavailableOffersToShow>().AtLeast(0);
}
// Requires the fixed entries to rise by stage number. GetOffersUpToStage keeps their order and
// doesn't sort.
static const Engine::RulesOf<StageOffersConfig> rules({.rising = {{"stageSpecificOffers", "stageNumber"}}});
static const Engine::Described<StageOffersSaveDataVariable, StageOfferScrollerController> described;

}  // namespace Entities::Shop
