/*
 * Builds the text from the inside out: the sign joins the number first, then the colour and bold
 * tags enclose both, and the sprite tag follows at the end.
 */
#include "framework/economy/currencies/CurrencyAmountParamPreset.h"

#include "engine/types/Type.h"

namespace Orvo::Localization {

std::string UTCurrencyAmountParamSOPreset::GetParamValue(const Currencies::CurrencyAmount& amount) const {
    std::string text = amount.GetFormattedValue();
    const Currencies::ABaseCurrencyDefinition* currency = amount.Definition();
    if (!currency) return text;
    // GetColor returns transparent black for an ID without an entry. Alpha 1 turns this into
    // opaque black instead of invisible text.
    auto colorOf = [&](const auto& id) { return currency->GetColor(id.Get()).WithAlpha(1).ToHex(); };

    // Value is rounded, so an amount of 0.4 gets no plus sign.
    if (ShowNumberSign && amount.Value() > 0) text = "+" + text;
    if (ChangeTextColor && TextColorID) text = fmt::format("<color={}>{}</color>", colorOf(TextColorID), text);
    if (BoldText) text = "<b>" + text + "</b>";
    const std::string* sprite = currency->GetSpriteName(SpriteNameID.Get());
    if (!sprite) return text;
    std::string color = ChangeIconColor && IconColorID ? " color=" + colorOf(IconColorID) : "";
    return fmt::format("{} <sprite name=\"{}\"{}>", text, *sprite, color);
}

void UTCurrencyAmountParamSOPreset::Describe(Engine::TypeBuilder<UTCurrencyAmountParamSOPreset>& type) {
    using Self = UTCurrencyAmountParamSOPreset;
    type.Fields<&Self::BoldText, &Self::ShowNumberSign, &Self::ChangeTextColor, &Self::TextColorID, &Self::SpriteNameID, &Self::ChangeIconColor,
                &Self::IconColorID>();
}

}  // namespace Orvo::Localization
