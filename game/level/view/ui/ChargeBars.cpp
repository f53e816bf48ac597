/*
 * Drives three kinds of bar in the battle view: the charge of one linked tower, the charge that
 * comes from the player's skills, and the reloading of the weapon on one grid place. Each
 * controller looks up its data source when it is linked or shown and again when a signal reports a
 * change, keeps the result in a reference, and reads that reference in OnFrame to move the
 * widgets. Without a source OnFrame does nothing, so the lookup step itself has to hide or reset
 * the widgets.
 */
#include "game/level/view/ui/ChargeBars.h"

#include "engine/types/Type.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "game/level/draft/mod_behaviours/TowerCharge.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// A running charge empties the bar and a cooldown fills it, so both use the remaining time but in
// opposite directions. With 2 of 8 units of charge left the bar is at 0.25; with 3 of 12 units of
// cooldown left it is at 1 - 0.25 = 0.75.
static float FillOf(const TowerChargeBehaviourInstance& charge) {
    return charge.State() ? SafeRatio(charge.CurrentChargeRemaining, charge.ChargeDuration())
                          : 1 - SafeRatio(charge.CurrentChargeCooldown, charge.ChargeCooldown());
}

// Gives null for a skill that carries no behaviour or carries one of another kind, so callers can
// walk over the skills and keep the first result that isn't null.
static TowerChargeBehaviourInstance* ChargeOf(const std::shared_ptr<ASkillInstance>& skill) {
    auto* carrier = Engine::As<ISkillInstanceWithModBehaviour>(skill.get());
    return carrier ? Engine::As<TowerChargeBehaviourInstance>(carrier->ModBehaviourInstance()) : nullptr;
}

// Also runs with a null tower, from UnlinkTower. RelinkCharge then finds nothing and clears the
// bar.
void ChargeBehaviourController::LinkTower(TowerController* tower) {
    _linkedTower = tower;
    _skillManager = AGame::Service<SkillManager>();
    if (_skillManager) _skillManager->CurrentSkillsChanged().AddListener({this, &ChargeBehaviourController::RelinkCharge});
    RelinkCharge();
}

// Returns the charge rule of the tower itself. If the tower has none, returns the first charge rule that a skill adds to this tower.
TowerChargeBehaviourInstance* ChargeBehaviourController::FindCharge() const {
    if (!_linkedTower) return nullptr;
    auto* rules = AGame::Service<ModBehaviourManager>();
    if (auto* charge = Engine::As<TowerChargeBehaviourInstance>(rules ? rules->TryGet(*_linkedTower->Definition()) : nullptr)) return charge;
    if (!_skillManager) return nullptr;
    for (const auto& skill : _skillManager->CurrentSkills()) {
        TowerChargeBehaviourInstance* charge = ChargeOf(skill);
        // A skill may charge other towers, so finding a charge isn't enough: it must also affect
        // the definition of this tower. ChargeBarController has no such test.
        if (charge && charge->AffectsTower(_linkedTower->Definition())) return charge;
    }
    return nullptr;
}

void ChargeBehaviourController::RelinkCharge() {
    _charge = FindCharge();
    SetToggle(_isChargeAvailable, static_cast<bool>(_charge));
    // OnFrame skips a missing charge, so without this the last fill and active state would stay on
    // screen.
    if (!_charge) SetFill(0, false);
}

void ChargeBehaviourController::OnFrame() {
    if (_charge) SetFill(FillOf(*_charge), _charge->State());
}

void ChargeBehaviourController::SetFill(float fill, bool isActive) const {
    if (_chargeFill) _chargeFill->SetProgress(fill);
    // Runs on every frame while there is a charge, so the toggle is set only when its state has to
    // change.
    if (_isChargeActive && _isChargeActive->State() != isActive) _isChargeActive->SetState(isActive);
}

// Shows the charge from the player's skills. If several skills have a charge, shows the first one, for whichever towers it is.
class ChargeBarController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ChargeBarController>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&ChargeBarController::_toggleVisible, &ChargeBarController::_chargeFill, &ChargeBarController::_toggleCharged>();
    }

protected:
    void OnCreate() override {
        SetToggle(_toggleVisible, false, true);
        SetToggle(_toggleCharged, false, true);
        AViewBehaviour::OnCreate();
    }
    void OnShow() override {
        _skillManager = AGame::Service<SkillManager>();
        if (_skillManager) ListenWhileShown(_skillManager->CurrentSkillsChanged(), {this, &ChargeBarController::Relink});
        Relink();
    }
    void OnHide() override {
        // With the manager gone, Relink finds no charge, which hides the bar and stops the work in
        // OnFrame.
        _skillManager = nullptr;
        Relink();
    }
    void OnFrame() override {
        if (!_charge) return;
        if (_chargeFill) _chargeFill->SetProgress(FillOf(*_charge));
        if (_toggleCharged && _toggleCharged->State() != _charge->State()) _toggleCharged->SetState(_charge->State());
    }

private:
    void Relink() {
        _charge = nullptr;
        // Stops at the first charge. _skillManager is tested first in the condition, because it is
        // null after OnHide.
        for (std::size_t i = 0; _skillManager && !_charge && i < _skillManager->CurrentSkills().size(); ++i)
            _charge = ChargeOf(_skillManager->CurrentSkills()[i]);
        // The states differ when SetState is reached, so the opposite of the current state is the
        // wanted one.
        if (_toggleVisible && _toggleVisible->State() != static_cast<bool>(_charge)) _toggleVisible->SetState(!_toggleVisible->State());
        if (!_charge) SetToggle(_toggleCharged, false);
    }

    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleVisible;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _chargeFill;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleCharged;
    Engine::Ref<SkillManager> _skillManager;
    Engine::Ref<TowerChargeBehaviourInstance> _charge;
};

// Shows a bar while a tower reloads. The bar belongs to one place on the grid (_towerSlotIndex).
class ReloadingBarController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ReloadingBarController>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&ReloadingBarController::_towerSlotIndex, &ReloadingBarController::_toggleVisible>();
    }

protected:
    void OnCreate() override {
        SetToggle(_toggleVisible, false, true);
        AViewBehaviour::OnCreate();
    }
    void OnShow() override {
        GridController* grid = CurrentLevel::Get<GridController>();
        _linkedCell = grid ? grid->TryGetSlotCell(_towerSlotIndex) : nullptr;
        if (_linkedCell) ListenWhileShown(_linkedCell->SignalOccupiedTowerChanged(), {this, &ReloadingBarController::OnOccupiedTowerChanged});
        OnOccupiedTowerChanged();
    }
    void OnHide() override {
        _linkedCell = nullptr;
        OnOccupiedTowerChanged();
    }
    void OnFrame() override {
        if (!_weapon || !_toggleVisible || _toggleVisible->State() == _weapon->IsReloading()) return;
        _toggleVisible->SetState(!_toggleVisible->State());
    }

private:
    void OnOccupiedTowerChanged() {
        TowerController* tower = _linkedCell ? _linkedCell->OccupiedTower() : nullptr;
        // An empty place, or a tower whose attachment isn't a weapon with a magazine, gives no
        // weapon and so no bar.
        _weapon = tower ? Engine::As<IWeaponWithMagazine>(tower->Attachment()) : nullptr;
        // OnFrame returns early without a weapon, so a bar left on by the previous tower has to be
        // turned off here.
        if (!_weapon && _toggleVisible && _toggleVisible->State()) _toggleVisible->SetState(false, true);
    }

    int _towerSlotIndex = 0;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleVisible;
    Engine::Ref<CellController> _linkedCell;
    Engine::Ref<IWeaponWithMagazine> _weapon;
};

void ChargeBehaviourController::Describe(Engine::TypeBuilder<ChargeBehaviourController>& type) {
    type.Fields<&ChargeBehaviourController::_isChargeAvailable, &ChargeBehaviourController::_chargeFill,
                &ChargeBehaviourController::_isChargeActive>();
}

}  // namespace Entities::Level
