/*
 * Keeps a unit's status effects in a list, runs them once a frame and switches the visuals that
 * belong to them. ApplyEffect finds or creates the instance for a type, adds the new entry and
 * starts EffectsRoutine if none is running; the routine ticks the effects, ends expired ones and
 * stops when the list is empty. Removal goes through End, which parks the instance in
 * _endedEffects so that code still running inside it stays valid. A changed _routineNumber tells a
 * routine to stop. Initialize must come before ApplyEffect, which returns null without a unit.
 */
#include "game/level/fight/units/effects/EffectsController.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/units/effects/AEffect.h"

namespace Entities::Level {

void EffectsController::Initialize(IUnit& unit, const EffectTypes& ignoredEffects) {
    // Clears first, while _unit and _levelPools still hold the old values, so that old visuals go
    // back to the pools they came from.
    DisableBehaviour();
    _unit = &unit;
    _ignoredEffects = ignoredEffects;
    _levelPools = Orvo::Core::AGame::Service<LevelPools>();
}

void EffectsController::DisableBehaviour() {
    // Raised before the effects end, so that a routine whose tick led here stops when control
    // returns to it.
    ++_routineNumber;
    _isRunning = false;
    RemoveAllEffects();
    DespawnAllVisuals();
}

AEffectInstance* EffectsController::TryGetEffectInstance(const AEffectTypeDefinition& effectType) const {
    for (const auto& effect : _effects) {
        if (&effect->EffectDefinition() == &effectType) return effect.get();
    }
    return nullptr;
}

AEffectInstance* EffectsController::ApplyEffect(AEffectTypeDefinition& effect, std::shared_ptr<AEffectConfig> config) {
    if (!_unit || !_unit->IsAlive() || Engine::Holds(_ignoredEffects, &effect)) return nullptr;
    AEffectInstance* instance = TryGetEffectInstance(effect);
    if (!instance) {
        std::unique_ptr<AEffectInstance> newInstance = effect.CreateEffectInstance();
        if (!newInstance) return nullptr;
        instance = _effects.emplace_back(std::move(newInstance)).get();
    }
    instance->AddEffectEntry(config, *this);
    ToggleEffect(effect, true);
    // After RemoveAllEffects the old routine still counts as running until its next frame, so it
    // picks up an effect applied in between and no second routine starts.
    if (!std::exchange(_isRunning, true)) EffectsRoutine(++_routineNumber);
    return instance;
}

Engine::Task<> EffectsController::EffectsRoutine(std::uint32_t routineNumber) {
    while (routineNumber == _routineNumber) {
        co_await Engine::NextFrame();
        if (routineNumber != _routineNumber) co_return;
        // Deleting here, before the ticks, keeps an effect from being destroyed inside its own
        // tick.
        _endedEffects.clear();
        float deltaTime = FrameSeconds();
        // Checks the size in each step, because an effect that kills the unit removes all effects.
        for (std::size_t i = _effects.size(); i-- > 0;) {
            Engine::Guarded("A status effect", [&] { _effects[i]->TickEffect(deltaTime, *this); });
            if (routineNumber != _routineNumber) co_return;
            // With i = 3 and four effects, a tick that removes two leaves a size of 2, so i
            // becomes 2 and the next step takes index 1.
            i = std::min(i, _effects.size());
        }
        for (std::size_t i = _effects.size(); i-- > 0;) {
            _effects[i]->RemoveExpiredEffects();
            if (!_effects[i]->IsActive()) End(i);
            if (routineNumber != _routineNumber) co_return;
            i = std::min(i, _effects.size());
        }
        if (_effects.empty()) {
            _isRunning = false;
            co_return;
        }
    }
}

// index must be below the size of _effects. The emptied slot is erased before the calls that
// follow, because lookups dereference each slot and Terminate must not find this effect in the
// list.
void EffectsController::End(std::size_t index) {
    AEffectInstance& effect = *_endedEffects.emplace_back(std::move(_effects[index]));
    _effects.erase(_effects.begin() + static_cast<std::ptrdiff_t>(index));
    ToggleEffect(effect.EffectDefinition(), false);
    effect.Terminate(*this);
}

void EffectsController::RemoveEffect(AEffectInstance& effect) {
    for (std::size_t i = 0; i < _effects.size(); ++i) {
        if (_effects[i].get() == &effect) return End(i);
    }
}

// Takes the first effect until none is left instead of iterating, so a Terminate that changes the
// list does no harm to the loop.
void EffectsController::RemoveAllEffects() {
    while (!_effects.empty()) End(0);
}

bool EffectsController::IsEffectActive(const AEffectTypeDefinition& effect) const {
    AEffectInstance* instance = TryGetEffectInstance(effect);
    return instance && instance->IsActive();
}

void EffectsController::AddIgnoredEffect(AEffectTypeDefinition& effect) {
    if (Engine::Holds(_ignoredEffects, &effect)) return;
    // Listed before the removal, so that ApplyEffect refuses this type even while the effect is
    // ending.
    _ignoredEffects.emplace_back(&effect);
    if (AEffectInstance* instance = TryGetEffectInstance(effect)) RemoveEffect(*instance);
}

void EffectsController::RemoveIgnoredEffect(const AEffectTypeDefinition& effect) {
    std::erase_if(_ignoredEffects, [&](const auto& ignored) { return ignored == &effect; });
}

void EffectsController::CollectAttackProcessors(AttackProcessorList& into, EffectAttackProcessorType side) const {
    for (const auto& effect : _effects) {
        if (const AttackProcessor* processor = effect->Processor(side)) into.push_back(processor);
    }
}

void EffectsController::OnDestroy() { DespawnAllVisuals(); }

void EffectsController::ToggleEffect(const AEffectTypeDefinition& effectType, bool active) {
    for (EffectsVisualEntry& entry : _visuals) {
        if (entry.effectType != &effectType) continue;
        if (active) entry.Spawn(_levelPools.Get(), GetTransform());
        else entry.Despawn(_levelPools.Get());
        if (entry.effectActiveToggle) entry.effectActiveToggle->SetState(active);
    }
}

void EffectsController::DespawnAllVisuals() {
    for (EffectsVisualEntry& entry : _visuals) {
        entry.Despawn(_levelPools.Get());
        if (entry.effectActiveToggle) entry.effectActiveToggle->SetState(false);
    }
}

void EffectsController::EffectsVisualEntry::Spawn(LevelPools* pools, Engine::Transform& defaultParent) {
    // An effect that is applied again keeps its spawned object, because spawnedVisual is still
    // set.
    if (!visual || !pools || spawnedVisual) return;
    Engine::Transform& parent = anchor ? *anchor : defaultParent;
    Engine::Transform& original = visual->GetTransform();
    Engine::Transform* copy = pools->GetInstance(&original, parent.Position(), parent.Rotation(), &parent);
    if (!copy) return;
    copy->SetLocalPose(original);
    spawnedVisual = &copy->GetObject();
}

void EffectsController::EffectsVisualEntry::Despawn(LevelPools* pools) {
    Engine::StageObject* spawned = spawnedVisual.Get();
    // Cleared before the return, so that a second call, as when DespawnAllVisuals follows End,
    // does not return the object twice.
    spawnedVisual = nullptr;
    if (spawned && pools) pools->ReturnInstance(spawned);
}

bool EffectWithConfig::operator==(const EffectWithConfig& other) const {
    // Two missing configs count as equal, but one missing config makes the effects differ.
    if (_effect != other._effect || !_config != !other._config) return false;
    return !_config || *_config == *other._config;
}

void EffectWithConfig::Describe(Engine::TypeBuilder<EffectWithConfig>& type) {
    type.Fields<&EffectWithConfig::_effect, &EffectWithConfig::_config>();
    type.Saved<&EffectWithConfig::_effect>();
    type.Saved("data", &EffectWithConfig::_config);
    type.Check([](const EffectWithConfig& effect) -> std::string {
        auto defaultConfig = effect._effect && effect._config ? effect._effect->CreateDefaultEffectData() : nullptr;
        // defaultConfig is null when the effect or the config is missing, so _config is
        // dereferenced only when it is set. An empty text means no complaint.
        if (!defaultConfig || Engine::Type::NameOf(*defaultConfig) == Engine::Type::NameOf(*effect._config)) return "";
        return fmt::format("The effect does nothing with a {}. Use a {}.", Engine::Type::NameOf(*effect._config),
                           Engine::Type::NameOf(*defaultConfig));
    });
}

void EffectsController::EffectsVisualEntry::Describe(Engine::TypeBuilder<EffectsVisualEntry>& type) {
    type.Fields<&EffectsVisualEntry::effectType, &EffectsVisualEntry::visual, &EffectsVisualEntry::anchor, &EffectsVisualEntry::effectActiveToggle>();
}

void EffectsController::Describe(Engine::TypeBuilder<EffectsController>& type) { type.Field("effectVisuals", &EffectsController::_visuals); }

}  // namespace Entities::Level
