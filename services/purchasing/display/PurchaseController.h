#pragma once

#include "framework/economy/Fwd.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "services/purchasing/display/IAPPurchaseDisplay.h"

namespace Orvo::Purchasing {

// The game's own texts and images for a product of the store.
class PurchaseDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<PurchaseDefinition>& type);
    // Returns the reward of RewardGenerator. If that isn't set, returns the reward of the product's offer.
    Rewards::Reward GenerateReward() const;

    ProductID Product;
    Engine::Ref<Rewards::ARewardGenerator> RewardGenerator;
    Localization::EngineLocalizedString Name, Description;
    Engine::Ref<Engine::Sprite> Icon;
};

class PurchaseDefinitionsTranslator : public Saving::DefinitionsTranslator<PurchaseDefinition, PurchaseDefinitionsTranslator> {};

// Shows a product with the game's texts and its rewards, and sells it at the store's price.
class PurchaseController : public IAPPurchaseButton {
public:
    static void Describe(Engine::TypeBuilder<PurchaseController>& type);
    void SetDefinition(PurchaseDefinition* definition);

protected:
    void OnCreate() override;
    void OnShow() override;
    void Show(const ProductTexts& texts) override;

private:
    void RefreshDefinitionVisual();

    Engine::Ref<PurchaseDefinition> _definition;
    int _shownSeed = 0;  // seed of the shown reward
    View::TextRef _nameText, _definitionText;
    Engine::Ref<Engine::Image> _iconImage;
    Engine::Ref<Currencies::CurrencyDisplay> _currencyDisplay;  // shows the first currency in the reward
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _rewardDisplay;
};

}  // namespace Orvo::Purchasing
