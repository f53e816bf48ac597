/*
 * Runs the active abilities of a level, from their creation to their cooldowns and removal. The
 * manager keeps one controller for each definition ID and ticks it during battle. The controller
 * adds its weapons to the hero in Initialize, switches them on in TryActivate, and switches each
 * one off when it reports that its action is complete. The last report ends the ability, and only
 * then does the cooldown start. Initialize has to come first, because an ability without a
 * definition can't be activated.
 */
#include "game/level/draft/abilities/ActiveAbilities.h"

#include "engine/content/AssetReview.h"
#include "engine/content/Preferences.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/attachments/SprayWeaponController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/PlayerAttachments.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// Only a stored 1 means automatic. The key contains the UniqueID, so each ability has its own
// setting.
bool AActiveAbilityDefinition::IsAutoActive() const { return Engine::Preferences::GetInt(AutoActivePrefsKey()) == 1; }

void AActiveAbilityDefinition::SetAutoActive(bool active) const {
    Engine::Preferences::SetInt(AutoActivePrefsKey(), active);
    Engine::Preferences::Save();
}

void AActiveAbilityController::Initialize(AActiveAbilityDefinition& definition) {
    _definition = &definition;
    _useCount = 0;
    _isActive = false;
    // With a cooldown of 5 and an initial fraction of 0.5, the ability starts with 2.5 seconds to
    // wait. With a fraction of 0 it is ready immediately.
    _remainingCooldown = definition.InitialCooldownSeconds();
}

// Call this after Initialize, which would otherwise reset both values and which sets the
// definition needed here. The saved cooldown is limited to that of the definition: 8 saved seconds
// become 5 if the cooldown is 5.
void AActiveAbilityController::Restore(int useCount, float remainingCooldown) {
    _useCount = useCount;
    _remainingCooldown = std::min(remainingCooldown, _definition ? _definition->Cooldown() : 0);
}

// Updates the state before it notifies, so listeners already see the ability as active and this
// use as counted.
void AActiveAbilityController::BaseOnActivated() {
    _isActive = true;
    ++_useCount;
    Activated.Dispatch();
}

// Starts the full cooldown, however long the ability was active. Listeners of Deactivated can
// already read the new cooldown.
void AActiveAbilityController::BaseOnDeactivated() {
    _isActive = false;
    _remainingCooldown = _definition ? _definition->Cooldown() : 0;
    Deactivated.Dispatch();
}

static PlayerController* FindHero() { return CurrentLevel::Get<PlayerController>(); }

// Keeps its weapons on the hero for as long as the ability exists. An activation only switches
// them on and off.
class AttachmentActiveAbilityController : public AActiveAbilityController {
public:
    void Initialize(AActiveAbilityDefinition& definition) override {
        AActiveAbilityController::Initialize(definition);
        _attachmentControllers.clear();
        auto* kind = Engine::As<AttachmentActiveAbilityDefinition>(&definition);
        PlayerController* hero = kind ? FindHero() : nullptr;
        // Without a hero, or with another kind of definition, the list stays empty and TryActivate
        // returns false.
        if (!hero) return;
        for (const auto& entry : kind->AttachmentDefinitions()) {
            if (PlayerAttachmentController* added = entry ? hero->AddAttachment(*entry, false) : nullptr) _attachmentControllers.emplace_back(added);
        }
    }
    // Activates the ability. Returns false if it can't be activated now, or if the hero has none of its attachments any more. Without an attachment,
    // the ability would never end.
    bool TryActivate() override {
        if (!CanActivate()) return false;
        // Drops weapons that no longer exist, for good. The loop below relies on this when it uses
        // AttachmentInstance without a check.
        std::erase_if(_attachmentControllers, [](const auto& controller) { return !controller || !controller->AttachmentInstance(); });
        if (_attachmentControllers.empty()) return false;
        // An attachment may complete its action while it is being enabled, so the listeners are added first.
        _runningAttachments = static_cast<int>(_attachmentControllers.size());
        for (const auto& controller : _attachmentControllers) {
            _subscriptionsWhileActive.Listen(controller->AttachmentInstance()->ActionCompleted(),
                                             {this, &AttachmentActiveAbilityController::OnAttachmentActionCompleted});
        }
        BaseOnActivated();
        // Enabling a weapon can complete its action or end the whole ability. The loop then stops,
        // so that no weapon is switched on after the end. The index is compared with the current
        // size each time, so the loop also copes with a list that is emptied meanwhile.
        for (std::size_t i = 0; i < _attachmentControllers.size() && IsActive(); ++i) {
            if (_attachmentControllers[i]) _attachmentControllers[i]->SetDesiredEnabled(true);
        }
        return true;
    }
    // Can also be called while the ability is inactive. The weapons are left alone then, but the
    // cooldown still restarts and Deactivated is still sent.
    void Deactivate() override {
        _runningAttachments = 0;
        // Stop listening before the weapons are switched off, so that a completion reported during
        // that can't call Deactivate again.
        _subscriptionsWhileActive.End();
        for (const auto& controller : _attachmentControllers) {
            if (controller && IsActive()) controller->SetDesiredEnabled(false);
        }
        BaseOnDeactivated();
    }
    // Sprays and weapons that shoot at a fixed point need an enemy nearby. Other weapons wait for a target after they have been activated.
    bool IsWorthwhile() const override {
        RunInstance* run = CurrentLevel::Run();
        auto reachesAny = [run](const WeaponRange& weapon, auto partOfRange) {
            auto isReached = [&](EnemyController* enemy) { return weapon.IsTargetInRange(enemy, partOfRange(*enemy)); };
            // Without a run no enemy counts as reached.
            return run && std::ranges::any_of(run->Enemies().Enemies(), isReached);
        };
        // Waits until approaching enemies are close, because others follow them. Ranged enemies stop before that.
        auto partForSpray = [](const EnemyController& enemy) {
            constexpr float Near = 0.5f;
            // An enemy whose predicted z is lower than its current z is approaching. If z falls
            // from 12 to 10, the enemy is measured against Near. One that stands still or moves
            // away is measured against Expand.
            return enemy.GetPositionInTime(1).z < enemy.Position().z ? Near : SprayWeaponController::Expand;
        };
        // One suitable weapon is enough. Anything that is neither a spray nor a ranged weapon
        // counts as suitable, and so does an entry whose weapon is missing. An empty list gives
        // false.
        return std::ranges::any_of(_attachmentControllers, [&](const auto& controller) {
            AAttachmentController* weapon = controller ? controller->AttachmentInstance() : nullptr;
            if (auto* spray = Engine::As<SprayWeaponController>(weapon)) return reachesAny(*spray, partForSpray);
            auto* ranged = Engine::As<RangedWeaponController>(weapon);
            return !ranged || !ranged->ShootsAtFixedPoint() ||
                   reachesAny(*ranged, [&](const auto&) { return ranged->MaxRelativeProjectileDistance(); });
        });
    }

protected:
    void OnDestroy() override {
        // Has to run while the list is still filled, because it switches off the weapons that are
        // removed below.
        Deactivate();
        PlayerController* hero = FindHero();
        PlayerAttachmentsManager* attachments = hero ? hero->AttachmentsManager() : nullptr;
        // Empties the member before the removal, so code that runs during it finds no weapons
        // here. If the hero is already gone, there is nothing to remove them from.
        for (const auto& controller : std::exchange(_attachmentControllers, {})) {
            if (attachments && controller) attachments->RemoveAttachment(controller.Get());
        }
    }

private:
    // Finds the controller of the reporting weapon and switches it off, while the others continue.
    // With three weapons the count goes from 3 to 2 to 1 to 0, and the third report ends the
    // ability.
    void OnAttachmentActionCompleted(AAttachmentController& attachment) {
        for (const auto& controller : _attachmentControllers) {
            if (!controller || controller->AttachmentInstance() != &attachment) continue;
            controller->SetDesiredEnabled(false);
            --_runningAttachments;
        }
        if (_runningAttachments < 1) Deactivate();
    }

    std::vector<Engine::Ref<PlayerAttachmentController>> _attachmentControllers;
    // Weapons that haven't completed their action in the current activation.
    int _runningAttachments = 0;
    Engine::Subscriptions _subscriptionsWhileActive;
};

// Cooldowns stand still while time is stopped and outside battle. Ticking an active ability has no
// lasting effect, because BaseOnDeactivated sets the full cooldown at its end.
void ActiveAbilityManager::OnFrame() {
    auto* time = AGame::Service<TimeScaleManager>();
    LevelStateController* states = CurrentLevel::States();
    if (!time || !time->IsTimeRunning() || !states || states->CurrentStateType() != LevelStateType::Battle) return;
    for (const auto& ability : _abilities) {
        if (ability) ability->Tick(FrameSeconds());
    }
}

AActiveAbilityController* ActiveAbilityManager::AddAbility(AActiveAbilityDefinition* definition) {
    if (!definition) {
        Debug::LogError("[ActiveAbilityManager] Cannot add null definition", this);
        return nullptr;
    }
    for (const auto& ability : _abilities) {
        // Compares IDs, not pointers, so a second definition object with the same ID is a
        // duplicate too. GetAbility compares pointers instead.
        if (!ability || !ability->Definition() || ability->Definition()->UniqueID() != definition->UniqueID()) continue;
        Debug::LogWarning(fmt::format("[ActiveAbilityManager] Ability '{}' already exists, skipping duplicate", definition->UniqueID()), this);
        return ability.Get();
    }
    // Checked before the stage object is created, so a refused definition leaves no empty object
    // behind.
    if (!Engine::Is<AttachmentActiveAbilityDefinition>(definition)) {
        Debug::LogError("[ActiveAbilityManager] Unknown ability definition type. Cannot create controller.", this);
        return nullptr;
    }
    Engine::StageObject& root = _abilitiesRoot ? _abilitiesRoot->GetObject() : GetObject();
    auto& controller = Engine::StageObject::Create("ActiveAbility_" + definition->Name(), &root).AddComponent<AttachmentActiveAbilityController>();
    // Comes before AbilityAdded is sent, so listeners receive a controller that has its definition
    // and weapons.
    controller.Initialize(*definition);
    _abilities.emplace_back(&controller);
    AbilityAdded.Dispatch(controller);
    return &controller;
}

// Takes the ability off the list before it notifies, so listeners no longer find it in Abilities
// but can still use the controller they are given. Returns false for null or an unknown
// controller.
bool ActiveAbilityManager::RemoveAbility(AActiveAbilityController* controller) {
    auto entry = std::ranges::find(_abilities, controller);
    if (!controller || entry == _abilities.end()) return false;
    _abilities.erase(entry);
    AbilityRemoved.Dispatch(*controller);
    Engine::Destroy(&controller->GetObject());
    return true;
}

void ActiveAbilityManager::RemoveAll() {
    // Takes abilities from the end until none is left, because RemoveAbility changes the list that
    // a normal loop would walk through. Null entries are popped here: RemoveAbility refuses them,
    // and the loop would never finish.
    while (!_abilities.empty()) {
        AActiveAbilityController* last = _abilities.back().Get();
        if (!last) _abilities.pop_back();
        else RemoveAbility(last);
    }
}

AActiveAbilityController* ActiveAbilityManager::GetAbility(const AActiveAbilityDefinition* definition) const {
    auto entry = std::ranges::find_if(_abilities, [=](const auto& ability) { return definition && ability && ability->Definition() == definition; });
    return entry == _abilities.end() ? nullptr : entry->Get();
}

void AActiveAbilityDefinition::Describe(Engine::TypeBuilder<AActiveAbilityDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&AActiveAbilityDefinition::_visuals>();
    type.Field<&AActiveAbilityDefinition::_cooldown>().AtLeast(0);
    // A fraction of at most 1 keeps the initial cooldown from exceeding the normal one.
    type.Field<&AActiveAbilityDefinition::_initialCooldownFraction>().FormerName("initialCooldown").Between(0, 1);
    type.Field<&AActiveAbilityDefinition::_maxUses>();
}
void AttachmentActiveAbilityDefinition::Describe(Engine::TypeBuilder<AttachmentActiveAbilityDefinition>& type) {
    type.Base<AActiveAbilityDefinition>();
    type.Field<&AttachmentActiveAbilityDefinition::_attachmentDefinitions>().Needed(
        "The ability does nothing. Set attachmentDefinitions, such as [\"data/abilities/attachments/whirlwind\"].");
}
void ActiveAbilityManager::Describe(Engine::TypeBuilder<ActiveAbilityManager>& type) { type.Field<&ActiveAbilityManager::_abilitiesRoot>(); }
// The field accepts 0, so this check reports it to whoever edits the asset.
static const Engine::Reviewed<AActiveAbilityDefinition> reviewedAbility([](const AActiveAbilityDefinition& ability, Engine::AssetReview& review) {
    if (ability.Cooldown() == 0) review.Report("The ability could be used without a pause. Set more than 0.", "cooldown");
});
static const Engine::Described<FlameThrowerActiveAbilityDefinition, AttachmentActiveAbilityController> described;

}  // namespace Entities::Level
