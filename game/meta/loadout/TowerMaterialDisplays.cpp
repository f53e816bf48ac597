/*
 * Writes numbers of tower cards into texts, a slider and a toggle. SetAmount stores a tower with
 * an added amount, and RefreshDisplay then shows it at once or starts a tween. Both ways end in
 * ShowAdded, which fills the widgets and remembers the amount it showed, so that UpdateTotal can
 * repeat it later with a fresh total. The two reward displays build on this: one hands a finished
 * reward to the component, the other needs only a number from a preset.
 */
#include "game/meta/loadout/TowerMaterialDisplays.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Slider.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

namespace Entities::Loadout {

using Orvo::Core::AGame;
using Orvo::Utils::FormatHelper;

void TowerMaterialDisplay::SetAmount(ATowerDefinition* tower, int addedAmount, bool isOwned) {
    if (!tower) return;
    // After this error the display keeps its earlier tower and amounts, because the fields are set
    // only below.
    if (!tower->SaveData()) return Debug::LogError(fmt::format("Trying to set material amount for uninitialized tower {}", tower->ToString()));
    _tower = tower;
    _addedAmount = addedAmount;
    _isOwned = isOwned;
    RefreshDisplay();
}

void TowerMaterialDisplay::RefreshDisplay() {
    // An earlier count must stop first, or its callback would keep writing over the amounts of the
    // new one.
    if (_counting) _counting->Kill();
    if (!_tower) return;
    _visual.ApplyPresets(_tower->GetVisuals(1));
    // Cards that the player doesn't own yet aren't counted, because offers are shown again after each change.
    if (!_shouldTweenValue || !_isOwned || _tweenDuration <= 0 || _addedAmount == 0) return ShowAdded(static_cast<float>(_addedAmount));
    // Shows the start of the count right away, so that the earlier amounts don't stay visible
    // during _tweenDelay.
    ShowAdded(0);
    _counting = &Engine::Animate(0, static_cast<float>(_addedAmount), _tweenDuration, [this](float added) { ShowAdded(added); })
                     .SetEase(_tweenEase)
                     .SetDelay(_tweenDelay)
                     .SetUnscaled()
                     .SetSubject(*this);
}

void TowerMaterialDisplay::ShowAdded(float addedAmount) {
    _shownAddedAmount = addedAmount;
    // Owned cards are already in MaterialCount, so the part that isn't counted up yet is
    // subtracted. With 50 cards, 10 of them just added, a count that has reached 4 shows a total
    // of 50 - (10 - 4) = 44 and ends at 50. For cards that aren't owned, the total is
    // MaterialCount itself.
    int added = static_cast<int>(std::nearbyint(addedAmount)), total = _tower->MaterialCount() - (_isOwned ? _addedAmount - added : 0);
    auto* loadout = AGame::Service<LoadoutManager>();
    int required = loadout ? loadout->GetNextMaterialPrice(*_tower) : 0;
    Orvo::View::SetText(_addedAmountText, fmt::format("{}{}", _addedAmountPrefix, added));
    Orvo::View::SetText(_totalAmountText,
                        _showRequiredAmount ? FormatHelper::FormatProgress(total, required) : FormatHelper::FormatLargeNumber(total));
    if (_totalAmountSlider) {
        // The upper end is at least 1, so the range is never empty. If nothing is required, the
        // value 1 below fills the slider completely.
        _totalAmountSlider->SetRange(0, static_cast<float>(std::max(required, 1)));
        _totalAmountSlider->SetValueWithoutNotify(static_cast<float>(required > 0 ? total : 1));
    }
    Orvo::View::SetToggle(_hasEnoughToggle, total >= required);
}

class TowerMaterialRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialRewardInstanceDisplay>& type) {
        type.Base<ABaseRewardInstanceDisplay>();
        type.Field<&TowerMaterialRewardInstanceDisplay::_towerDisplay>().Needed();
    }
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const TowerMaterialRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override {
        auto* cards = Engine::As<TowerMaterialRewardInstance>(reward.get());
        if (!cards || !cards->Tower()) return;
        // Only a claimed reward counts as owned. With 40 cards and an unclaimed reward of 10, the
        // total stays at 40 and nothing is counted up.
        if (_towerDisplay) _towerDisplay->SetAmount(cards->Tower(), cards->Amount(), cards->IsClaimed());
        Orvo::InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), cards->Tower()->GetVisuals(1));
    }
    void OnShow() override {
        auto* loadout = AGame::Service<Level::ILoadout>();
        // Listens with UpdateTotal instead of RefreshDisplay, so a change of the loadout during
        // the count refreshes the total without starting the count again.
        if (loadout && _towerDisplay) ListenWhileShown(loadout->StateChangedSignal, {_towerDisplay.Get(), &TowerMaterialDisplay::UpdateTotal});
    }

private:
    Engine::Ref<TowerMaterialDisplay> _towerDisplay;
};

// Shows the total number of cards before the towers are chosen.
class TowerMaterialRewardPresetDisplay : public Orvo::Rewards::ABaseRewardPresetDisplay {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialRewardPresetDisplay>& type) {
        type.Base<ABaseRewardPresetDisplay>();
        type.Field<&TowerMaterialRewardPresetDisplay::_amountText>();
    }
    bool CanDisplayReward(const Orvo::Rewards::ARewardPreset& preset) const override {
        // A TowerMaterialRewardPreset isn't accepted here, because it has a certain tower and
        // doesn't derive from the random preset.
        return Engine::Is<const ATowerMaterialRandomRewardPreset>(&preset);
    }
    void DisplayReward(const std::shared_ptr<Orvo::Rewards::ARewardPreset>& preset, const Orvo::Rewards::GeneratorContext* context) override {
        auto* cards = Engine::As<ATowerMaterialRandomRewardPreset>(preset.get());
        if (!cards) return ReportInvalidPreset(*preset);
        // Asks only for the number and generates no reward, so showing a preset draws no towers.
        Orvo::View::SetNumber(_amountText, cards->ShownAmount(cards->GenerateAmount(context), context));
    }

private:
    Engine::Ref<Engine::Text> _amountText;
};

void TowerMaterialDisplay::Describe(Engine::TypeBuilder<TowerMaterialDisplay>& type) {
    using Self = TowerMaterialDisplay;
    // Registers only the widgets and settings. The tower, the amounts and the running tween are
    // state that SetAmount and RefreshDisplay fill in.
    type.Fields<&Self::_visual, &Self::_addedAmountText, &Self::_addedAmountPrefix, &Self::_showRequiredAmount, &Self::_totalAmountText,
                &Self::_totalAmountSlider, &Self::_shouldTweenValue, &Self::_tweenDuration, &Self::_tweenDelay, &Self::_tweenEase,
                &Self::_hasEnoughToggle>();
}

}  // namespace Entities::Loadout
