#pragma once

#include "game/meta/skins/GachaSkinViews.h"
#include "liveops/Fwd.h"
#include "liveops/offers/OfferDefinitionProvider.h"

namespace Entities::Skins {

using Orvo::UniversalOffers::IBaseOffer;

// Sells a skin to players who don't have it.
class SkinOfferProvider : public Orvo::UniversalOffers::OfferDefinitionProvider {
public:
    static void Describe(Engine::TypeBuilder<SkinOfferProvider>& type);
    ABaseSkinDefinition* SkinDefinition() const { return _skinDefinition.Get(); }
    Orvo::Rewards::Reward GenerateSingleReward() const override;

private:
    Engine::Ref<ABaseSkinDefinition> _skinDefinition;
};

// Shows the offer of a skin beside the skin.
class SkinOfferDisplay : public SkinAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinOfferDisplay>& type);

protected:
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    Engine::Ref<Orvo::UniversalOffers::OfferDisplay> _offer;
    Orvo::View::ToggleRef _hasOfferToggle;
};

}  // namespace Entities::Skins
