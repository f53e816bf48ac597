/*
 * Switches towers between a cooldown and a charged phase, over and over, in one coroutine. The
 * constructor copies the template's settings and creates the modifiers up front. Initialize then
 * starts Run and registers the instance as a modifier provider. At each phase change Run calls
 * Toggle, which changes the weapons on the grid and announces the modifiers, while
 * GetCurrentModifiers returns them only in the charged state. CountDown publishes the remaining
 * seconds and passes a late frame's excess on to the next phase.
 */
#include "game/level/draft/mod_behaviours/TowerCharge.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/stats/modifiers/NumberedID.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/towers/grid/GridController.h"

namespace Entities::Level {

using Orvo::Core::AGame;

static bool IsFighting() {
    LevelStateController* states = CurrentLevel::States();
    return states && states->CurrentStateType() == LevelStateType::Battle;
}

TowerChargeBehaviourInstance::TowerChargeBehaviourInstance(IModBehaviourDefinition& definition, const TowerChargeBehaviourTemplate& rule)
    : AModBehaviourInstance(definition), CurrentChargeCooldown(rule.StartCharged ? 0 : rule.ChargeCooldown), _towers(rule.TowerFilter),
      _overrides(rule.AttachmentConfigOverrides), _chargeDuration(rule.ChargeDuration), _chargeCooldown(rule.ChargeCooldown),
      _resetCooldown(rule.ResetCooldownWhenActivated), _startCharged(rule.StartCharged) {
    auto constraint = _towers ? _towers->GetModifierConstraint() : nullptr;
    for (const auto& bonus : rule.ModifierTemplates) {
        if (!bonus) continue;
        // The number counts only the bonuses that were kept, so the templates [A, null, B] get the
        // numbers 0 and 1.
        std::string id = Orvo::Modifiers::NumberedID("WeaponCharge_" + definition.UniqueID(), _modifiers.size());
        // The tower filter's constraint is handed over only if the bonus has none of its own.
        _modifiers.push_back(bonus->GetModifier(std::move(id), bonus->Constraint() ? nullptr : constraint, this));
    }
}

bool TowerChargeBehaviourInstance::AffectsTower(const ATowerDefinition* tower) const { return !_towers || _towers->Check(tower); }

void TowerChargeBehaviourInstance::Initialize() {
    AModBehaviourInstance::Initialize();
    _cancellation = {};
    Run(_cancellation.get_token());
    if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->AddProvider(this);
}

void TowerChargeBehaviourInstance::Terminate() {
    AModBehaviourInstance::Terminate();
    _cancellation.request_stop();
    // Must run before RemoveProvider, so that the end of the bonuses is announced while this
    // provider is still registered.
    Toggle(false);
    if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->RemoveProvider(this);
}

Engine::Task<> TowerChargeBehaviourInstance::Run(std::stop_token token) {
    // With both lengths at 0, CountDown would never wait for a frame, and the loop below would
    // freeze the game.
    if (_chargeCooldown <= 0 && _chargeDuration <= 0) {
        Debug::LogError("Invalid charge cooldown and duration: 0");
        co_return;
    }
    for (;;) {
        if (!IsFighting()) co_await Engine::Until(&IsFighting);
        // The exchange clears the flag, so StartCharged skips only the first cooldown.
        if (!std::exchange(_startCharged, false)) co_await CountDown(CurrentChargeCooldown, _chargeCooldown, _chargeDuration, token);
        Toggle(true);
        co_await CountDown(CurrentChargeRemaining, _chargeDuration, _chargeCooldown, token);
        Toggle(false);
    }
}

Engine::Task<> TowerChargeBehaviourInstance::CountDown(float& remaining, float length, float nextLength, std::stop_token token) {
    remaining = std::max(0.f, length - _phaseCarry);
    while (remaining > 0) {
        remaining -= Engine::Time::Delta();
        co_await Engine::NextFrame();
    }
    // If a phase ends at -0.01, a following phase of 5 seconds starts at 4.99. The cap at
    // nextLength lets a long frame skip one whole phase at most, so each cycle still waits for at
    // least one frame.
    _phaseCarry = std::min(nextLength, -remaining);
    remaining = 0;
}

void TowerChargeBehaviourInstance::Toggle(bool state) {
    // Terminate also calls this during a cooldown, when there are no overrides to remove and
    // nothing to announce.
    if (state == _state) return;
    _state = state;
    GridController* grid = CurrentLevel::Get<GridController>();
    for (const auto& tower : grid ? grid->CurrentTowers() : std::vector<Engine::Ref<TowerController>>()) {
        AAttachmentController* attachment = tower && AffectsTower(tower->Definition()) ? tower->Attachment() : nullptr;
        if (!attachment) continue;
        if (state && _resetCooldown) attachment->ResetCooldown();
        if (state) attachment->AddAttachmentConfigOverrides(_overrides);
        else attachment->RemoveAttachmentConfigOverrides(_overrides);
    }
    // Sent after _state has changed, because GetCurrentModifiers depends on it.
    _modifiersUpdated.Dispatch(*this);
}

// The filter argument is ignored. The template's own TowerFilter selects the towers.
std::shared_ptr<IModBehaviourInstance> TowerChargeBehaviourTemplate::GenerateInstance(IModBehaviourDefinition& definition,
                                                                                      std::shared_ptr<ITowerFilter>) const {
    return std::make_shared<TowerChargeBehaviourInstance>(definition, *this);
}

void TowerChargeBehaviourTemplate::Describe(Engine::TypeBuilder<TowerChargeBehaviourTemplate>& type) {
    using Self = TowerChargeBehaviourTemplate;
    type.SaveName("TowerChargeBehaviourTemplate").Base<ABaseModBehaviourTemplate>();
    type.Field<&Self::TowerFilter>();
    type.Field("modifiers", &Self::ModifierTemplates).FormerName("modifierTemplates");
    type.Saved("modifiers", &Self::ModifierTemplates);
    type.Field<&Self::ChargeDuration>().Between(0, 60);
    type.Saved("chargeDur", &Self::ChargeDuration);
    type.Field<&Self::ChargeCooldown>().AtLeast(0);
    type.Saved("chargeCD", &Self::ChargeCooldown);
    type.Field<&Self::ResetCooldownWhenActivated>();
    type.Saved("resetCDWhenAct", &Self::ResetCooldownWhenActivated);
    type.Both<&Self::StartCharged>();
    type.Field<&Self::AttachmentConfigOverrides>();
}

}  // namespace Entities::Level
