#pragma once

#include "framework/economy/currencies/CurrencyPocket.h"
#include "game/meta/Fwd.h"

// The bag lists the player's currencies and skin shards, including those that aren't shown elsewhere.
namespace Entities::Loadout {

// Either a currency or the shards of a skin.
struct BagItem {
    Engine::Ref<Orvo::Currencies::CurrencyPocket> Pocket;
    Engine::Ref<Skins::AGachaSkinDefinition> Skin;
};

class BagItemDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BagItemDisplay>& type);
    // Shows an empty cell if item contains neither a currency nor a skin.
    void Initialize(const BagItem& item);

private:
    Engine::Ref<Skins::GachaSkinCurrencyDisplay> _shardsDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _shardsToggle;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _emptyToggle;
    Engine::Ref<Orvo::InfoBubbles::VisualInfoBubbleButton> _help;  // explains the use of a currency
};

}  // namespace Entities::Loadout
