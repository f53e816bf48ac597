/*
 * Sells offers during a season in two forms: independent offers, each with a purchase limit, and a
 * chain whose offers open one after another. A purchase reported by the OfferManager reaches
 * OnOfferPurchased, which lets the module count it in its save data and then refreshes badges and
 * views. The sold offers store no counts of their own but ask their module, so the save data alone
 * decide what is open. Each module builds its offers before it calls the base Initialize, whose
 * badge update reads them. A requirement and a popup task find the chain by its module ID.
 */
#include "liveops/seasonoffers/SeasonOffers.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/collections/CollectionUtils.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/skins/SkinRewards.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/PricingData.h"
#include "liveops/seasons/modules/SeasonBadge.h"
#include "services/news/Leftovers.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Core::CollectionUtils;
using Orvo::Seasonality::SeasonalityManager;
using Orvo::Seasonality::SetSeasonBadge;
using Orvo::UniversalOffers::AResoldOffer;
using Orvo::UniversalOffers::IBaseOffer;
using Orvo::UniversalOffers::OfferManager;
using Orvo::UniversalOffers::PricingType;
using ChainState = OfferChainEntryState;

// Overtime counts as selling time, unlike in IsInProgress. A run that isn't initialised sells
// nothing, whatever its state.
bool AOffersModule::IsSelling() const {
    auto* season = ParentSeason();
    return season && season->Initialized() && (season->CurrentState() == SeasonState::InProgress || season->CurrentState() == SeasonState::Overtime);
}

void AOffersModule::Initialize() {
    // Listening through _subscriptions ties the listener to the run: End removes it before it
    // calls Terminate.
    _subscriptions.Listen(AGame::The<OfferManager>().OfferPurchased, {this, &AOffersModule::OnOfferPurchased});
    UpdateNotifications();
}

// Initialize fetches the OfferManager without a null check, so the service must be loaded before
// the season starts.
void AOffersModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(OfferManager)); }

void AOffersModule::OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
    // The order matters: outside the selling time CountPurchase isn't called, so the purchase
    // neither changes nor creates save data. Views are only notified if the purchase belonged to
    // this module.
    if (IsSelling() && CountPurchase(purchase.OfferID)) Refresh();
}

void AOffersModule::Refresh() {
    UpdateNotifications();
    DispatchStateChanged();
}

int OffersModuleData::OfferPurchases(const std::string& offerID) const { return CollectionUtils::ValueOf(_offerPurchases, offerID); }

void OffersModuleData::CountOfferPurchase(const std::string& offerID) {
    // A missing entry is inserted as 0 first, so the first purchase gives 1.
    ++_offerPurchases[offerID];
    // The map is changed in place and not through Change, so the data must be marked for saving
    // here.
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

namespace {

// An offer of an OffersModule that closes when its limit is used up. It reads the count from the
// module on each call, so a counted purchase takes effect at once.
class SeasonOffer : public AResoldOffer {
public:
    SeasonOffer(const OffersModule& module, const OffersModule::OfferEntry& entry)
        : AResoldOffer(entry.Offer.Get()), _module(&module), _limit(entry.PurchaseCount) {}
    Orvo::UniversalOffers::OfferUses Uses() const override { return {Remaining(), _limit}; }

protected:
    bool IsOpen() const override { return _module && _module->IsSelling() && Remaining() > 0; }

private:
    // With a limit of 3 and 1 purchase, 2 remain. If the limit is lower than the saved count, say
    // 1 after 2 purchases, the result is 0 and not -1. Without a module or a provider nothing
    // remains, which also keeps the offer closed.
    int Remaining() const { return _module && Provider() ? std::max(_limit - _module->GetOfferPurchaseCount(*Provider()), 0) : 0; }

    Engine::Ref<const OffersModule> _module;
    int _limit;
};

}  // namespace

void OffersModule::Initialize() {
    // Clearing first keeps a repeated call from adding the offers twice.
    _resoldOffers.clear();
    for (const OfferEntry& entry : _offers) {
        if (!entry.Offer) continue;
        _resoldOffers.push_back(std::make_unique<SeasonOffer>(*this, entry));
        // The free-offer badge depends on the current price and availability of each offer, so it
        // is evaluated again when the offer's state changes.
        _subscriptions.Listen(entry.Offer->OnStateChangedSignal, {this, &OffersModule::UpdateNotifications});
    }
    AOffersModule::Initialize();
}

int OffersModule::GetOfferPurchaseCount(const ABaseOfferDefinitionProvider& offer) const {
    // The key is the provider's ID, the same one that CountPurchase writes. Both must change
    // together, or limits would no longer apply.
    return SavedData<OffersModuleData>().OfferPurchases(offer.UniqueID());
}

bool OffersModule::CountPurchase(const std::string& offerID) {
    auto* data = GetOrCreateSaveData<OffersModuleData>();
    auto boughtOffer =
        std::ranges::find_if(_resoldOffers, [&](const auto& offer) { return offer->Provider() && offer->Provider()->TryGetOffer(offerID); });
    if (!data || boughtOffer == _resoldOffers.end()) return false;
    // Counts under the ID of the provider and not of the purchased offer, so all offers that one
    // provider recognises share one limit.
    data->CountOfferPurchase((*boughtOffer)->Provider()->UniqueID());
    return true;
}

bool OffersModule::HasFreeOffer() const {
    return std::ranges::any_of(_resoldOffers, [](const auto& offer) { return offer->Pricing().Type() == PricingType::Free && offer->IsAvailable(); });
}

void OffersModule::UpdateNotifications() { SetSeasonBadge(_freeOffersAvailableNotificationHolder.Get(), *this, &OffersModule::HasFreeOffer); }

std::vector<Orvo::Currencies::ABaseCurrencyDefinition*> OffersModule::GetPurchaseCurrenciesFromOffers() const {
    std::vector<Orvo::Currencies::ABaseCurrencyDefinition*> currencies;
    for (const auto& offer : _resoldOffers) {
        for (const auto& price : offer->Prices()) {
            // Adds a currency only once, in the order of first appearance: prices in A, B and A
            // give A, B. The search is linear, which suits short lists.
            if (!std::ranges::count(currencies, price.Definition())) currencies.push_back(price.Definition());
        }
    }
    return currencies;
}

namespace {

// An offer at a fixed place of the chain. It is open only while the number of purchased offers
// equals its index, so counting one purchase closes it and opens its successor.
class ChainOffer : public AResoldOffer {
public:
    ChainOffer(const OfferChainModule& module, ABaseOfferDefinitionProvider* offer, int index)
        : AResoldOffer(offer), _module(&module), _index(index) {}

protected:
    bool IsOpen() const override { return _module && _module->IsSelling() && _module->IsActive() && _module->PurchasedOffers() == _index; }

private:
    Engine::Ref<const OfferChainModule> _module;
    int _index;
};

}  // namespace

int OfferChainModule::PurchasedOffers() const { return SavedData<OfferChainModuleData>().PurchasedOffers(); }

// Sums the sizes of the pages before this one. With pages of 3, 2 and 4 offers, page 2 starts at
// 5. Passing PageCount() is allowed and gives 9, the total, which TotalOffers relies on.
int OfferChainModule::GetPageStartOfferIndex(int page) const {
    int index = 0;
    for (int i = 0; i < page; ++i) index += static_cast<int>(Page(i).Offers.size());
    return index;
}

// With pages of 3 and 2 offers, 2 purchases give page 0, 3 give page 1, and 5 give 2, which is
// PageCount(). An empty page is skipped, because the next page starts at the same index.
int OfferChainModule::CurrentPageIndex() const {
    int page = 0;
    while (page < PageCount() && PurchasedOffers() >= GetPageStartOfferIndex(page + 1)) ++page;
    return page;
}

// With pages of 3 and 2 offers and 1 purchase, offer 1 of page 0 is ready, offer 2 is locked, and
// both offers of page 1 are NextPage. After 3 purchases, page 1 is current, so its second offer
// becomes Locked.
ChainState OfferChainModule::GetEntryState(int page, int offer) const {
    int index = GetPageStartOfferIndex(page) + offer;
    if (index < PurchasedOffers()) return ChainState::Purchased;
    if (index == PurchasedOffers()) return ChainState::ReadyToPurchase;
    return CurrentPageIndex() < page ? ChainState::NextPage : ChainState::Locked;
}

// The chain is filled by Initialize. Before that, or for a place beyond the end, at() throws
// std::out_of_range.
AResoldOffer* OfferChainModule::GetOffer(int page, int offer) const { return _chain.at(GetPageStartOfferIndex(page) + offer).get(); }

Skins::HeroDefinition* OfferChainModule::FeaturedHero(int page) const {
    Skins::HeroDefinition* hero = Page(page).FeaturedHero.Get();
    return hero && !Skins::SkinRewardInstance(hero).IsOwned() ? hero : nullptr;
}

bool OfferChainModule::IsLastOfferFree(int page) const {
    int count = static_cast<int>(Page(page).Offers.size());
    return count > 0 && GetOffer(page, count - 1)->Pricing().Type() == PricingType::Free;
}

Orvo::Rewards::Reward OfferChainModule::GenerateFinalReward() const {
    return _chain.empty() ? nullptr : Engine::Random::Separately([this] { return _chain.back()->GenerateReward(); });
}

bool OfferChainModule::CountPurchase(const std::string& offerID) {
    auto* data = GetOrCreateSaveData<OfferChainModuleData>();
    // HasRemainingOffers must be checked before the chain is indexed, because after the last
    // purchase the count equals the size of the chain.
    if (!data || !HasRemainingOffers()) return false;
    auto* next = _chain[PurchasedOffers()]->Provider();
    // Only the next offer can advance the chain. With 2 purchases, only an offer of the provider
    // at index 2 raises the count to 3; buying a later one elsewhere changes nothing.
    if (!next || !next->TryGetOffer(offerID)) return false;
    data->SetPurchasedOffers(PurchasedOffers() + 1);
    return true;
}

void OfferChainModule::SetPurchasedOffers(int count) {
    auto* data = GetOrCreateSaveData<OfferChainModuleData>();
    if (!data) return;
    // In a chain of 5 offers, 9 becomes 5 and -1 becomes 0, so the count stays a valid position or
    // the end.
    data->SetPurchasedOffers(std::clamp(count, 0, TotalOffers()));
    Refresh();
}

bool OfferChainModule::Seen() const { return SavedData<OfferChainModuleData>().Seen(); }

void OfferChainModule::MarkSeen() {
    // A chain that was already seen yields null here, so repeated calls neither touch the save
    // data nor notify views.
    auto* data = Seen() ? nullptr : GetOrCreateSaveData<OfferChainModuleData>();
    if (!data) return;
    data->SetSeen();
    Refresh();
}

bool OfferChainModule::MayHaveBadge() const { return IsSelling() && IsActive() && IsInProgress(); }
bool OfferChainModule::IsNew() const { return MayHaveBadge() && !Seen(); }
bool OfferChainModule::HasFreeOffer() const {
    // The state of the season can change before Initialize has filled the chain, while the pages
    // already count as remaining offers. Hence the additional check for an empty chain before
    // indexing.
    return MayHaveBadge() && HasRemainingOffers() && !_chain.empty() && _chain[PurchasedOffers()]->Pricing().Type() == PricingType::Free;
}

void OfferChainModule::UpdateNotifications() {
    SetSeasonBadge(_newChainAvailableNotification.Get(), *this, &OfferChainModule::IsNew);
    SetSeasonBadge(_freeOfferAvailableNotification.Get(), *this, &OfferChainModule::HasFreeOffer);
}

std::optional<OfferChainModule::Window> OfferChainModule::TryGetWindowWithContext() {
    return _offerChainWindow ? std::optional(Window{_offerChainWindow.Get(), {}}) : std::nullopt;
}

void OfferChainModule::Initialize() {
    // Page() dereferences its entry, so null pages are removed before anything counts or reads
    // pages.
    std::erase(_pages, nullptr);
    _chain.clear();
    for (const auto& page : _pages) {
        // An offer's index is the size of the chain before it is added, so numbering continues
        // across pages and matches GetPageStartOfferIndex. Null offers keep their place for the
        // same reason.
        for (const auto& offer : page->Offers) _chain.push_back(std::make_unique<ChainOffer>(*this, offer.Get(), static_cast<int>(_chain.size())));
    }
    // IsActive depends on this requirement, so badges and views must follow its changes.
    if (_unlockRequirement) _unlockRequirement->AddFollower({this, &OfferChainModule::Refresh}, _subscriptions);
    AOffersModule::Initialize();
}

void OfferChainModule::OnSeasonStateChanged(SeasonState newState) {
    AOffersModule::OnSeasonStateChanged(newState);
    if (newState == SeasonState::Ended) SendLeftovers();
}

// Works on the pages instead of the chain, because it may run without Initialize. For the offers
// paid, free, free, paid and 1 purchase, it sends the two free rewards and sets the count to 3. A
// second call then finds a paid offer next and sends nothing.
void OfferChainModule::SendLeftovers() {
    std::vector<IBaseOffer*> offers;
    std::erase(_pages, nullptr);
    for (const auto& page : _pages) {
        // Null entries stay in the list, so that positions still match the saved count. They don't
        // count as free and therefore end the free stretch.
        for (const auto& offer : page->Offers) offers.push_back(offer ? offer->GetCurrentBaseOffer() : nullptr);
    }
    auto isFree = [](const IBaseOffer* offer) { return offer && offer->Pricing().Type() == PricingType::Free; };
    // The saved count may exceed the number of offers if the chain has become shorter, so it is
    // limited to the end.
    auto next = offers.begin() + std::min<std::ptrdiff_t>(PurchasedOffers(), std::ssize(offers));
    // Nothing is sent unless the player has bought at least one offer that isn't free. This
    // includes a count of 0, since all_of is true for an empty range.
    if (std::all_of(offers.begin(), next, isFree)) return;
    auto end = std::find_if_not(next, offers.end(), isFree);
    Orvo::Rewards::RewardList unclaimed;
    std::transform(next, end, std::back_inserter(unclaimed), [](const IBaseOffer* offer) { return offer->GenerateFullReward(); });
    if (unclaimed.empty() || !Orvo::News::TrySendLeftovers(ParentSeason()->IDText() + "_" + UniqueID(),
                                                           Orvo::Rewards::RewardUtils::FromList(std::move(unclaimed)), "Shop/Chain"))
        return;
    // The count advances only after the letter was accepted. If sending fails, the offers remain
    // unclaimed.
    GetOrCreateSaveData<OfferChainModuleData>()->SetPurchasedOffers(static_cast<int>(end - offers.begin()));
}

bool OfferChainAvailableRequirement::GetValue() const {
    auto* chain = SeasonalityManager::FindActive<OfferChainModule>(_moduleID.Get());
    return chain && chain->HasRemainingOffers();
}

void OfferChainAvailableRequirement::RegisterListeners() {
    WhenService<SeasonalityManager>([this](SeasonalityManager& seasons) {
        _sources.Listen(seasons.SeasonStateChanged, {this, &OfferChainAvailableRequirement::OnSeasonStateChanged});
        _sources.Listen(seasons.SeasonsRefreshed, {this, &OfferChainAvailableRequirement::Rebind});
        // A season may already be running when the service becomes available, so don't wait for
        // the first signal.
        Rebind();
    });
}

void OfferChainAvailableRequirement::Rebind() {
    auto* seasons = AGame::Service<SeasonalityManager>();
    auto hasID = [this](const OfferChainModule& module) { return module.ID() == _moduleID.Get(); };
    auto* chain = seasons ? seasons->TryGetModule<OfferChainModule>(hasID, [](const auto& season) { return season.IsActive(); }) : nullptr;
    // Ends the listener to the previous chain first, so that at most one chain is followed. This
    // also applies when no active chain is found.
    _chain.End();
    if (chain) _chain.Listen(chain->StateChanged, {this, &OfferChainAvailableRequirement::OnModuleChanged});
    // Sent even if the chain is the same, because a change of season can alter the value by
    // itself.
    DispatchStateChanged();
}

Engine::Task<> OfferChainPopupTask::Execute(std::stop_token cancellation) {
    auto* chain = SeasonalityManager::FindActive<OfferChainModule>(_moduleID.Get());
    // Uses IsSelling, so the popup can still open in overtime, when the chain no longer shows
    // badges.
    auto window = chain && chain->IsSelling() && !chain->Seen() && chain->HasRemainingOffers() ? chain->TryGetWindowWithContext() : std::nullopt;
    if (!window) co_return;
    // Marked only when there is a window to open, and before waiting for its result, so a
    // cancelled wait doesn't undo it.
    MarkCooldownSuccess();
    co_await OpenAndWaitForWindowResult(window->definition, cancellation);
}

void OffersModuleData::Describe(Engine::TypeBuilder<OffersModuleData>& type) {
    type.SaveName("SeasonOffersModuleData").Base<ASeasonModuleSaveData>();
    type.Saved<&OffersModuleData::_offerPurchases>().AtLeast(0);
}
void OffersModule::OfferEntry::Describe(Engine::TypeBuilder<OfferEntry>& type) {
    type.Field<&OfferEntry::Offer>().Needed();
    type.Saved("o", &OfferEntry::Offer);
    // A limit of 0 is valid and keeps the offer closed.
    type.Field<&OfferEntry::PurchaseCount>().AtLeast(0);
    // The saved name is given explicitly and differs from the member's name. Changing it would
    // lose touch with existing data.
    type.Saved("purchCount", &OfferEntry::PurchaseCount);
}
void OffersModule::Describe(Engine::TypeBuilder<OffersModule>& type) {
    type.SaveName("SeasonOffersModule").Base<UniqueSeasonModule>();
    type.Both<&OffersModule::_offers>();
    type.Field("freeOffersAvailableNotification", &OffersModule::_freeOffersAvailableNotificationHolder);
}
void OfferChainPageDefinition::Describe(Engine::TypeBuilder<OfferChainPageDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Both<&OfferChainPageDefinition::Offers>();
    type.Fields<&OfferChainPageDefinition::VisualPreset, &OfferChainPageDefinition::FeaturedHero>();
}
static const Engine::Described<OfferChainPageDefinitionsTranslator> chainPages;
void OfferChainModuleData::Describe(Engine::TypeBuilder<OfferChainModuleData>& type) {
    type.SaveName("OfferChainModuleData").Base<ASeasonModuleSaveData>();
    type.Saved<&OfferChainModuleData::_purchasedOffers>().AtLeast(0);
    type.Saved<&OfferChainModuleData::_seen>();
}
void OfferChainModule::Describe(Engine::TypeBuilder<OfferChainModule>& type) {
    using Self = OfferChainModule;
    type.SaveName("OfferChainModule").Base<UniqueSeasonModule>();
    type.Field("window", &Self::_offerChainWindow).Needed("[OfferChainModule] Offer chain window is not assigned on the module!");
    type.Both<&Self::_pages, &Self::_unlockRequirement>();
    type.Fields<&Self::_freeOfferAvailableNotification, &Self::_newChainAvailableNotification>();
}
void OfferChainAvailableRequirement::Describe(Engine::TypeBuilder<OfferChainAvailableRequirement>& type) {
    type.SaveName("OfferChainAvailableRequirement").Base<ABoolRequirement>();
    type.Field<&OfferChainAvailableRequirement::_moduleID>().Needed();
}
void OfferChainPopupTask::Describe(Engine::TypeBuilder<OfferChainPopupTask>& type) {
    type.Base<AWindowPopupTask>();
    type.Field<&OfferChainPopupTask::_moduleID>().Needed();
}

}  // namespace Entities::Seasonality
