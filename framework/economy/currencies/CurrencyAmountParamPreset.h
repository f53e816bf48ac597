#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"

namespace Orvo::Localization {

// Formats an amount of a currency for use in a text: a number such as "+50", followed by the sprite of the currency. Both can have a colour of the
// currency.
class UTCurrencyAmountParamSOPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<UTCurrencyAmountParamSOPreset>& type);
    std::string GetParamValue(const Currencies::CurrencyAmount& amount) const;

    bool BoldText = false;
    bool ShowNumberSign = false;
    bool ChangeTextColor = true;
    Engine::Ref<VisualPresets::ColorVisualID> TextColorID;
    Engine::Ref<VisualPresets::SpriteNameVisualID> SpriteNameID;
    bool ChangeIconColor = true;
    Engine::Ref<VisualPresets::ColorVisualID> IconColorID;
};

}  // namespace Orvo::Localization
