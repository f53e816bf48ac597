#pragma once

#include "game/level/view/Fwd.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/SkinViews.h"

// Displays of skins that the player collects in shards, with their stars and bonuses.
namespace Entities::Skins {

using SkinAtomicDisplay = Orvo::CustomUI::AChildAtomicDisplay<SkinDisplayData>;

// Shows an amount of a skin's shards and how many the player has.
class GachaSkinCurrencyDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyDisplay>& type);
    void DisplayAmount(AGachaSkinDefinition* skin, int amount);
    AGachaSkinDefinition* SkinDefinition() const { return _skin.Get(); }
    int Amount() const { return _amount; }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::TextRef _amountText, _currentOwnedCurrencyText;
    std::string _amountFormat = "{0}";  // of both texts
    Orvo::View::ToggleRef _hasEnoughCurrencyToggle;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _progressBar;
    Engine::Ref<AGachaSkinDefinition> _skin;
    int _amount = 0;
};

// Shows the modifiers that a skin adds while it is equipped, and those that it always adds to the player who owns it.
class GachaSkinBonusDisplay : public SkinAtomicDisplay {
public:
    using Rows = Orvo::CustomUI::DynamicStageObjectList<Level::LevelableModifierValueDisplay>;
    static void Describe(Engine::TypeBuilder<GachaSkinBonusDisplay>& type);

protected:
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    Rows _equippedBonuses, _collectionBonuses;
};

// A skin and a number of its shards, such as a price or a reward.
using GachaSkinCurrencyData = std::pair<Engine::Ref<AGachaSkinDefinition>, int>;

}  // namespace Entities::Skins
