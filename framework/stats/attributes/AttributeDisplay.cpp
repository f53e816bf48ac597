/*
 * Fills the texts and toggles of one attribute from the object that holds it. SetValue reads the
 * values at the level and the next one, decides from them whether the attribute is levelable, and
 * only then applies ModifyValue to what is displayed. ShowNext handles the preview of the next
 * level. The formatting methods read the stored definition, so SetValue sets it before it formats
 * anything.
 */
#include "framework/stats/attributes/AttributeDisplay.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Attributes {

// Texts and toggles are optional, so a display can omit the parts it doesn't need.
static void Show(const Engine::Ref<Engine::Text>& label, std::string text) {
    if (label) label->SetText(std::move(text));
}

static void Switch(const Engine::Ref<StateControls::AToggleableBehaviour>& toggle, bool state) {
    if (toggle) toggle->SetState(state);
}

static AttributeValue Difference(const AttributeValue& from, const AttributeValue& to) {
    // Both values must hold the same type, otherwise std::get throws. An override of ModifyValue
    // must therefore keep the type of its value. From 12 to 15 the result is the int 3.
    return std::visit([&](auto value) { return AttributeValue(std::get<decltype(value)>(to) - value); }, from);
}

void AttributeDisplay::SetValue(AttributeDefinition& definition, const IAttributeSetHolder& holder, int level) {
    _definition = &definition;
    std::optional<AttributeValue> current = holder.TryGetAttributeValue(definition, level);
    if (!current) return;
    _visual.ApplyPresets(&definition.Visual());
    // An attribute that doesn't scale can still change with the next level, for example if that level unlocks a bonus.
    std::optional<AttributeValue> next = holder.TryGetAttributeValue(definition, level + 1);
    // Compares the values before ModifyValue, so bonuses added by an override don't affect the
    // result.
    IsLevelable = holder.GetAttributeSet().IsAttributeScalable(definition) || (next && next != current);
    current = ModifyValue(definition, holder, *current);
    Show(_valueText, FormatValue(*current));

    if (IsLevelable && next) {
        ShowNext(*current, ModifyValue(definition, holder, *next));
    } else {
        Switch(_levelableToggle, false);
        // Only an attribute reported as scalable gets here, since the other condition requires a
        // next value. Having none means that the maximum level is reached.
        if (IsLevelable) Switch(_maxLevelToggle, true);
    }
}

void AttributeDisplay::ShowNext(const AttributeValue& current, const AttributeValue& next) {
    // Compares the displayed values. An int that grows by 1% from 10 is still rounded to 10 at the
    // next level, so the toggle can be off although the attribute is levelable.
    Switch(_levelableToggle, next != current);
    Switch(_maxLevelToggle, false);
    // Compares the formatted text, not the number. A small value that is formatted as "0" is
    // hidden too, while "0%" would stay visible.
    auto emptyIfHidden = [&](std::string_view zero, std::string text) { return _hideZero && text == zero ? "" : text; };
    Show(_nextValueText, emptyIfHidden("0", FormatValue(next)));
    Show(_levelDiffValueText, emptyIfHidden("+0", FormatDiffValue(Difference(current, next))));
}

std::string AttributeDisplay::FormatValue(const AttributeValue& value) const {
    if (const auto* formatter = _definition->DefaultFormatter()) {
        return std::visit([&](auto number) { return formatter->FormatValue(number); }, value);
    }
    Debug::LogError("DefaultFormatter is null for attribute " + _definition->UniqueID(), _definition.Get());
    // Without a formatter the value is still shown, rounded to two decimals.
    return std::visit([](auto number) { return fmt::to_string(Utils::MathHelper::Round(double(number), 2)); }, value);
}

std::string AttributeDisplay::FormatDiffValue(const AttributeValue& value) const {
    return std::visit([&](auto number) { return Localization::FormatNumber(number, _definition->DiffFormatter()); }, value);
}

void AttributeDisplay::SetVisible(bool visible) { GetObject().SetActive(visible); }

void AttributeDisplay::PlayLevelUpAnimation() {
    // IsLevelable comes from the last SetValue that found the attribute; before that it is false
    // and nothing plays.
    if (IsLevelable && _levelUpAnimation) _levelUpAnimation->Play();
}

void AttributeDisplay::Describe(Engine::TypeBuilder<AttributeDisplay>& type) {
    using Self = AttributeDisplay;
    type.Fields<&Self::_definition, &Self::_visual, &Self::_valueText, &Self::_nextValueText, &Self::_levelDiffValueText, &Self::_levelableToggle,
                &Self::_maxLevelToggle, &Self::_levelUpAnimation, &Self::_hideZero>();
}

}  // namespace Orvo::Attributes
