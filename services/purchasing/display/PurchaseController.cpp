/*
 * Combines the game's own name, description, icon and reward for a product with the price and
 * button of IAPPurchaseButton. SetDefinition passes the product ID to the base class, which
 * handles the store, while RefreshDefinitionVisual fills the widgets that depend on the
 * definition. The reward on display is drawn before the purchase, so the view remembers the seed
 * it was drawn with. When the store's state changes and the seed is no longer the same, the reward
 * is drawn again.
 */
#include "services/purchasing/display/PurchaseController.h"

#include "engine/draw/Sprite.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "services/purchasing/offers/BaseOfferManager.h"

namespace Orvo::Purchasing {

Rewards::Reward PurchaseDefinition::GenerateReward() const {
    // A generator takes precedence over an offer. The draw is tied to the product ID, the same key
    // that RefreshDefinitionVisual uses for the seed.
    if (RewardGenerator) return Rewards::DrawInAdvance(Product.ID(), [this] { return RewardGenerator->TryGenerateReward(true); });
    auto* offers = Core::AGame::Service<Offers::BaseOfferManager>();
    const auto* offer = offers ? offers->GetRealCurrencyOffer(Product.ID()) : nullptr;
    // Null if there is no offer service or no offer for this product, so callers must check the
    // reward.
    return offer ? offer->CreateReward() : nullptr;
}

void PurchaseController::OnCreate() {
    IAPPurchaseButton::OnCreate();
    // Passes the definition set in the asset through the same path as one set at runtime, so that
    // the base class gets its product ID.
    SetDefinition(_definition.Get());
}

void PurchaseController::SetDefinition(PurchaseDefinition* definition) {
    // Must be set before SetProductID, which on a visible view calls Show at once, and Show reads
    // _definition. A null definition also clears the product.
    _definition = definition;
    SetProductID(definition ? definition->Product : ProductID());
    // Not left to Show, which redraws only if the seed differs; two definitions may share a seed
    // but not their texts.
    if (IsVisible()) RefreshDefinitionVisual();
}

void PurchaseController::OnShow() {
    IAPPurchaseButton::OnShow();
    if (IsVisible()) RefreshDefinitionVisual();  // the view may have been hidden, because the store doesn't have the product
}

void PurchaseController::Show(const ProductTexts& texts) {
    IAPPurchaseButton::Show(texts);
    // Compares seeds because the state can change often, for example when a purchase starts,
    // without a new reward to show.
    if (_definition && _shownSeed != Rewards::RewardSeeds::Of(GetProductID())) RefreshDefinitionVisual();  // the product was bought in the meantime
}

void PurchaseController::RefreshDefinitionVisual() {
    // Stored before the early returns, so that a product without a reward isn't drawn again at
    // each state change.
    _shownSeed = Rewards::RewardSeeds::Of(GetProductID());
    // Cleared first, so that no old reward remains if the definition or the new reward is null.
    if (_rewardDisplay) _rewardDisplay->CleanDisplay();
    if (!_definition) return;
    View::SetText(_nameText, _definition->Name);
    View::SetText(_definitionText, _definition->Description);
    if (_iconImage) _iconImage->SetSprite(_definition->Icon.Get());
    Rewards::Reward reward = Engine::Random::Separately([this] { return _definition->GenerateReward(); });
    // Name, description and icon are already set at this point and stay visible without a reward.
    if (!reward) return;
    auto currencies = Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward);
    if (_currencyDisplay && !currencies.empty()) _currencyDisplay->SetAmount(currencies.front());
    if (_rewardDisplay) _rewardDisplay->SetRewardInstance(reward);
}

void PurchaseDefinition::Describe(Engine::TypeBuilder<PurchaseDefinition>& type) {
    using Self = PurchaseDefinition;
    type.Base<SavedDefinition>();
    type.Field("productID", &Self::Product).Needed();
    type.Field<&Self::RewardGenerator>();
    type.Field<&Self::Name>().FormerName("nameLocalized");
    type.Field<&Self::Description>().FormerName("descriptionLocalized");
    type.Field<&Self::Icon>();
}
void PurchaseController::Describe(Engine::TypeBuilder<PurchaseController>& type) {
    using Self = PurchaseController;
    type.Base<IAPPurchaseButton>();
    type.Fields<&Self::_definition, &Self::_nameText, &Self::_definitionText, &Self::_iconImage, &Self::_currencyDisplay, &Self::_rewardDisplay>();
}
static const Engine::Described<PurchaseDefinitionsTranslator> described;

}  // namespace Orvo::Purchasing
