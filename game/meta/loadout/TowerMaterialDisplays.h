#pragma once

#include "engine/tween/Tween.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"

namespace Entities::Loadout {

using Level::ATowerDefinition;

// Shows how many cards of a tower the player has, and how many the next level costs. Counts up cards that were just added.
class TowerMaterialDisplay : public Engine::Component, public Level::ITowerMaterialDisplay {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialDisplay>& type);

    // isOwned defines whether the player's cards already include addedAmount. Does nothing if tower is null or has no save data.
    void SetAmount(ATowerDefinition* tower, int addedAmount, bool isOwned = true);
    void ShowTotalAmount(ATowerDefinition* tower) override { SetAmount(tower, 0); }
    void RefreshDisplay();
    // Shows the player's current number of cards. Doesn't restart the animation that counts up added cards.
    void UpdateTotal() {
        if (_tower) ShowAdded(_shownAddedAmount);
    }

private:
    void ShowAdded(float addedAmount);

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _addedAmountText;
    std::string _addedAmountPrefix;
    bool _showRequiredAmount = false;
    Engine::Ref<Engine::Text> _totalAmountText;
    Engine::Ref<Engine::Slider> _totalAmountSlider;
    bool _shouldTweenValue = false;
    float _tweenDuration = 3;
    float _tweenDelay = 0;
    Engine::Ease _tweenEase = Engine::Ease::OutQuad;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasEnoughToggle;

    Engine::Ref<ATowerDefinition> _tower;
    int _addedAmount = 0;
    float _shownAddedAmount = 0;  // less than _addedAmount while the cards are being counted up
    bool _isOwned = true;
    Engine::Ref<Engine::Tween> _counting;
};

}  // namespace Entities::Loadout
