/*
 * Leads players who lack a currency to a place where they can get it, and decides which sections
 * of the shop are open. A request looks up the unlocked section that sells the currency, then
 * scrolls a shop that is already in front or opens the window with that section as its context. If
 * that can't be done, the request ends in a list of other sources or a message. Lookups depend on
 * the switched-off flag of the sections, which OnCreate sets from the config. Offers that fail for
 * lack of money enter through a listener on OfferManager.
 */
#include "liveops/shop/ShopManager.h"

#include "engine/content/KnownNames.h"
#include "engine/input/EventSystem.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Messages.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/shop/ShopWindow.h"
#include "services/purchasing/offers/BaseOfferManager.h"

namespace Entities::Shop {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Currencies::PurchaseConfirmResult;
using Orvo::UniversalOffers::OfferManager;
using Orvo::View::WindowManager;

// If a section is listed twice, the first entry counts.
bool ShopConfig::IsSwitchedOff(std::string_view sectionName) const {
    auto found = std::ranges::find(ShopSections, sectionName, &ShopSectionHandler::SectionName);
    // A section that isn't listed counts as switched on, so the config only needs entries for the
    // sections it closes.
    return found != ShopSections.end() && !found->IsUnlocked;
}

// Asks the config by name first, so an entry also closes a name that has no section in _sections.
// The comparison is case-sensitive, unlike in TryGetSectionByID.
bool ShopManager::IsSectionUnlocked(const std::string& sectionName) const {
    if (_config && _config->IsSwitchedOff(sectionName)) return false;
    auto found = std::ranges::find_if(_sections, [&](const auto& section) { return section && section->Name() == sectionName; });
    // An unknown name counts as unlocked here.
    return found == _sections.end() || (*found)->IsUnlocked();
}

ShopSectionID* ShopManager::TryGetSectionByCurrency(const Currency* currency) const {
    auto sells = [&](const auto& section) { return section && section->IsUnlocked() && section->Sells(currency); };
    auto found = std::ranges::find_if(_sections, sells);
    // If several sections sell the currency, the first in the list wins. A null currency gives
    // null, whatever the search found.
    return currency && found != _sections.end() ? found->Get() : nullptr;
}

// Unlike TryGetSectionByCurrency, this also returns locked and switched-off sections, so callers
// must check IsUnlocked themselves.
ShopSectionID* ShopManager::TryGetSectionByID(std::string_view sectionID) const {
    auto hasThisName = [&](const auto& section) { return section && Orvo::Core::StringExtensions::EqualsIgnoreCase(section->Name(), sectionID); };
    auto found = std::ranges::find_if(_sections, hasThisName);
    return found == _sections.end() ? nullptr : found->Get();
}

// Returns the shop that is in front of the player, or null.
static ShopPanelController* OpenPanel(const WindowManager& windows) {
    // The top window decides alone: if it isn't the shop, the result is null even when the shop
    // screen lies behind it. The screen counts only while no window is open.
    if (auto* top = windows.GetTopWindow()) {
        auto* shop = Engine::As<ShopWindowController>(top->GetWindowController());
        return shop ? shop->Panel() : nullptr;
    }
    auto* screens = AGame::Service<Orvo::View::ScreenManager>();
    auto* shop = screens ? Engine::As<ShopScreenController>(screens->ActiveSceneController()) : nullptr;
    return shop ? shop->Panel() : nullptr;
}

bool ShopManager::ShowCurrency(Currency* currency) {
    ShopSectionID* section = TryGetSectionByCurrency(currency);
    auto* windows = AGame::Service<WindowManager>();
    // A null currency is a plain request to open the shop, so a missing section matters only if a
    // currency was given.
    if (!windows || !_window || !IsUnlocked() || (currency && !section)) {
        if (currency) ShowSources(*currency);
        // The pointer becomes a bool: true if the player was shown sources or a message instead,
        // false if there was no currency to tell them about.
        return currency;
    }
    // Moves the shop that is already in front instead of opening another one above it.
    if (ShopPanelController* panel = OpenPanel(*windows)) return panel->ShowSection(section), true;
    return _window->OpenWindow(ShopOpenContext{section});
}

bool ShopManager::OpenShop(Currency* currency) {
    // Can only be true for a non-null currency, because TryGetSectionByCurrency returns null for a
    // null one. That is why the currency can be dereferenced below.
    bool isSold = Sells(currency);
    bool isOpen = ShowCurrency(currency);
    // If the currency isn't sold, ShowCurrency has already shown its sources or a message, so a
    // message here would be the second one.
    if (!isOpen || !isSold) return isOpen;
    // Looks for the panel after ShowCurrency, because that call may just have opened it. Without a
    // panel, the message gets no anchor and appears in its big form.
    auto* windows = AGame::Service<WindowManager>();
    const ShopPanelController* panel = windows ? OpenPanel(*windows) : nullptr;
    ShowNotEnough(*currency,
                  panel ? panel->Heading() : nullptr);  // the shop covers the clicked object now, and the message must not cover the offers
    return true;
}

// Tries the most specific help first: a window with a fitting offer, then a pack from
// BaseOfferManager, then the shop itself. A step that shows nothing passes the request on to the
// next.
bool ShopManager::OfferMissing(const CurrencyAmount& missing) {
    // While the shop is locked, no offer is looked up. OpenShop then shows the sources of the
    // currency through ShowCurrency.
    if (!IsUnlocked()) return OpenShop(missing.Definition());
    auto* offer = FindOfferFor(missing, _offersForMissing);
    if (offer && _missingWindow && _missingWindow->OpenWindow(MissingMoney{missing, offer})) return true;
    auto* packs = AGame::Service<Orvo::Offers::BaseOfferManager>();
    return (packs && packs->DisplayOffer({missing})) || OpenShop(missing.Definition());
}

// Shows no message if the shop is locked. The caller only gets false.
bool ShopManager::OpenShopScreen() {
    auto* screens = AGame::Service<Orvo::View::ScreenManager>();
    return screens && _screen && IsUnlocked() && screens->ChangeScreen(*_screen);
}

static void ShowMessage(std::string text, Engine::Sprite* icon, const Engine::StageObject* beside) {
    auto* messages = AGame::Service<Global::MessagesManager>();
    if (!messages) return;
    Global::Message message{.Title = std::move(text), .Color = messages->ColorNegative(), .Icon = icon};
    if (beside) messages->SpawnHintPopupMessage(std::move(message), *beside);
    else messages->SpawnHintMessageBig(std::move(message));
}

void ShopManager::ShowSources(Currency& currency) const {
    bool hasSources = !Orvo::Rewards::ResourceSourceDefinitionsTranslator::GetSources(currency.UniqueID()).empty();
    // The window is tried only if there is at least one source to list. If it is missing or
    // doesn't open, the message appears beside the selected object, or in the big form if nothing
    // is selected.
    if (!hasSources || !_sourcesWindow || !_sourcesWindow->OpenWindow(&currency)) ShowNotEnough(currency, Engine::EventSystem::Selected());
}

void ShopManager::ShowNotEnough(const Currency& currency, const Engine::StageObject* beside) const {
    ShowMessage(_notEnough, currency.Icon(), beside);
}
void ShopManager::ShowNotSold() { ShowMessage(_notSold, nullptr, nullptr); }

void ShopManager::OnOffers(OfferManager& offers) { offers.OfferFailed.AddListener({this, &ShopManager::OnOfferFailed}); }

// Handles purchases that failed although the player could pay at first, because a confirmation or an ad takes time. The store itself reports errors
// of real money purchases.
void ShopManager::OnOfferFailed(const Orvo::UniversalOffers::PurchaseContext& purchase) {
    using enum Orvo::UniversalOffers::OfferPurchaseFailureReason;
    // Failures for other reasons than these two and InsufficientFunds pass without a message from
    // here.
    bool isRefused = purchase.FailureReason == Unknown || purchase.FailureReason == ClaimingRewardFailed;
    if (purchase.FailureReason == InsufficientFunds) TryOpenShopForMissing(purchase.Pricing.Prices());
    else if (isRefused && purchase.Pricing.ProductID().empty()) ShowNotSold();
}

bool PurchaseConfirmation::IsNeeded(std::span<const CurrencyAmount> prices) const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    std::vector<CurrencyAmount> total = CurrencyAmount::SumUp(prices);
    auto price = std::ranges::find(total, TargetCurrency.Get(), &CurrencyAmount::Definition);
    // The threshold is at least 1, so a MinimumAmount of 0 asks for a price of 1 but not for a
    // free offer; with 50, a price of 49 passes without a question and 50 asks. A player who can't
    // pay the whole total isn't asked either.
    return Window && TargetCurrency && price != total.end() && price->Value() >= std::max(MinimumAmount, 1) && (!Enabled || Enabled->GetValue()) &&
           currencies && currencies->HasEnoughCurrency(total);
}

// Takes its arguments by value, so that the coroutine doesn't depend on objects of the caller
// while it waits for the player.
Engine::Task<PurchaseConfirmResult> ShopManager::ConfirmPrice(std::vector<CurrencyAmount> prices, Orvo::Currencies::Goods goods) {
    if (!_confirmation.IsNeeded(prices)) co_return PurchaseConfirmResult::Skipped;
    auto* question = _confirmation.Window->OpenWindow(PurchaseConfirmationContext{std::move(prices), std::move(goods)});
    // No question was asked in this case, so the result is Skipped and not Denied.
    if (!question) co_return PurchaseConfirmResult::Skipped;
    Orvo::View::WindowReturnData answer = co_await question->WaitForClosed();
    // Null if the window was closed without a bool as its result. That counts as Denied, so only
    // an explicit true confirms.
    const bool* isConfirmed = answer.TryCastResult<bool>();
    co_return isConfirmed && *isConfirmed ? PurchaseConfirmResult::Confirmed : PurchaseConfirmResult::Denied;
}

void ShopManager::OnCreate() {
    if (_config && _config->UnlockRequirement) _config->UnlockRequirement->AddFollower({&UnlockedSignal, &Orvo::Utils::SafeSignal<>::Dispatch});
    // Writes the flag in both directions, so a section that was switched off before is switched on
    // again if the config no longer closes it.
    for (const auto& section : _sections) {
        if (section) section->SwitchOff(_config && _config->IsSwitchedOff(section->Name()));
    }
    AServiceManager::OnCreate();
    // OfferManager may not be available yet, so the listener is added once it is.
    AGame::WhenService<OfferManager>().Then({this, &ShopManager::OnOffers});
}

void ShopManager::RegisterService() {
    AServiceManager::RegisterService();
    RegisterAs<IShopping>();
    RegisterAs<Utils::IShopSections>();
}

// Undoes RegisterService in reverse order. An interface that is added to one of the two methods
// needs its line in the other.
void ShopManager::UnregisterService() {
    UnregisterAs<Utils::IShopSections>();
    UnregisterAs<IShopping>();
    AServiceManager::UnregisterService();
}

namespace {

// Met unless remote data have closed a section of the shop. Ignores the requirement of the section, because that can depend on this one.
class ShopSectionOpenRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ShopSectionOpenRequirement>& type) {
        type.Base<ABoolRequirement>();
        type.Field<&ShopSectionOpenRequirement::_section>().Needed();
    }
    void RegisterListeners() override { WhenService<ShopManager>(); }  // ShopManager sets which sections are switched off

protected:
    // IsUnlocked would evaluate the section's requirement, which could lead back here without end.
    bool GetValue() const override { return !_section || !_section->IsSwitchedOff(); }

private:
    Engine::Ref<ShopSectionID> _section;
};

}  // namespace

void PurchaseConfirmation::Describe(Engine::TypeBuilder<PurchaseConfirmation>& type) {
    type.Fields<&PurchaseConfirmation::Window, &PurchaseConfirmation::TargetCurrency, &PurchaseConfirmation::MinimumAmount,
                &PurchaseConfirmation::Enabled>();
}
void ShopSectionID::Describe(Engine::TypeBuilder<ShopSectionID>& type) { type.Fields<&ShopSectionID::_currencies, &ShopSectionID::_requirement>(); }
void ShopSectionHandler::Describe(Engine::TypeBuilder<ShopSectionHandler>& type) {
    type.Both<&ShopSectionHandler::SectionName>().field.Names("shop section");
    type.Both<&ShopSectionHandler::IsUnlocked>();
}
void ShopConfig::Describe(Engine::TypeBuilder<ShopConfig>& type) {
    type.Field<&ShopConfig::UnlockRequirement>();
    // The saved name differs from the member's name, so it is given apart from the field. It must
    // stay the same if the member is renamed, or saved entries no longer match.
    type.Saved("unlockCond", &ShopConfig::UnlockRequirement);
    type.Both<&ShopConfig::ShopSections>();
}
void ShopManager::Describe(Engine::TypeBuilder<ShopManager>& type) {
    using Self = ShopManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_window, &Self::_screen, &Self::_config, &Self::_sections, &Self::_offersForMissing, &Self::_missingWindow,
                &Self::_sourcesWindow, &Self::_confirmation, &Self::_notEnough, &Self::_notSold>();
}
void ShopUnlockedRequirement::Describe(Engine::TypeBuilder<ShopUnlockedRequirement>& type) { type.SaveName("ShopUnlckReq").Base<ABoolRequirement>(); }

// Provides the names that SectionName in ShopSectionHandler refers to. The label "shop section"
// must be the same in both places.
static const Engine::NamesOf<ShopSectionID> sections("shop section", &ShopSectionID::Name);

}  // namespace Entities::Shop
