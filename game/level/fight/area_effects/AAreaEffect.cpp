/*
 * Runs pooled areas that act on the units inside them. AreaEffectSpawner takes an object from the
 * pool, gives it the attack, initializes it and returns it after its end, once its particles have
 * died away. In between, trigger events keep the list of affected units, while OnFrame drops the
 * dead, adjusts the size, applies interval effects and calls Act, whose false result ends the
 * area. AreaEffectStatusApplier holds the status effects and the tokens that can end them. The
 * activation count tells one use of an object from the next, which waiting tasks rely on.
 */
#include "game/level/fight/area_effects/AAreaEffect.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/LayerExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/area_effects/AreaEffectConfigs.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/towers/TowerController.h"

namespace Entities::Level {

using Engine::Vector3;
using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

// Works on copies, because the filter and the bonuses are meant for this area and must not reach
// the shared configs.
void AreaEffectStatusApplier::Copy(const std::vector<EffectWithConfig>& from, std::string_view modifierFilter, std::vector<EffectWithConfig>& into) {
    auto* modifiers = AGame::Service<ModifierManager>();
    for (const EffectWithConfig& effect : from) {
        if (!effect.Effect() || !effect.Config()) continue;
        EffectWithConfig& copy = into.emplace_back(effect.GetCopy());
        if (!modifierFilter.empty()) copy.Config()->AddModifierFilter(std::string(modifierFilter));
        if (modifiers) modifiers->AddReceiver(*copy.Config());
    }
}

void AreaEffectStatusApplier::Initialize(const AAreaEffectConfig& config, std::string_view modifierFilter) {
    // Ends the last use first; otherwise its copies would stay registered as receivers.
    Terminate();
    Copy(config.OnEnterEffects(), modifierFilter, _onEnterEffects);
    Copy(config.IntervalEffects(), modifierFilter, _intervalEffects);
}

void AreaEffectStatusApplier::Terminate() {
    // Ends the effects that last as long as the stay in the area. Those with their own expiration
    // run on.
    for (const UnitToken& token : _tokens) token.token->Expire();
    _tokens.clear();
    auto* modifiers = AGame::Service<ModifierManager>();
    for (auto* effects : {&_onEnterEffects, &_intervalEffects}) {
        for (const EffectWithConfig& effect : *effects) {
            // The receivers must go before clear drops the copies.
            if (modifiers) modifiers->RemoveReceiver(*effect.Config());
        }
        effects->clear();
    }
}

void AreaEffectStatusApplier::ApplyTo(IUnit& unit) {
    EffectsController* effects = unit.EffectsController();
    if (!effects) return;
    // One token serves all effects of this unit without an expiration of their own, so a single
    // Expire ends them together. If there are none, no token is made.
    std::shared_ptr<TokenExpiration::Token> token;
    for (const EffectWithConfig& effect : _onEnterEffects) {
        if (effect.Config()->Expiration()) {
            effects->ApplyEffect(*effect.Effect(), effect.Config()->GetCopy());
            continue;
        }
        if (!token) token = std::make_shared<TokenExpiration::Token>();
        effects->ApplyEffect(*effect.Effect(), effect.Config()->GetCopyWithExpiration(std::make_shared<TokenExpiration>(token)));
    }
    if (token) _tokens.push_back({&unit, token});
}

// These effects get no token, so leaving the area doesn't end them.
void AreaEffectStatusApplier::ApplyIntervalTo(IUnit& unit) const {
    EffectsController* effects = unit.EffectsController();
    for (std::size_t i = 0; effects && i < _intervalEffects.size(); ++i) {
        effects->ApplyEffect(*_intervalEffects[i].Effect(), _intervalEffects[i].Config()->GetCopy());
    }
}

void AreaEffectStatusApplier::RemoveFrom(const IUnit& unit) {
    std::erase_if(_tokens, [&](const UnitToken& token) {
        if (!(token.unit == &unit)) return false;
        token.token->Expire();
        return true;
    });
}

// Resets the layers and filters, because the next use of this pooled object may have no attack that sets them.
void AAreaEffect::ClearAttack() {
    _attack.reset();
    _affectedUnitsLayerMask = 0;
    ClearModifierFilters();
}

// Has to come before Initialize, which adds its own filter to these and hands the first one to the
// status effects. Calling it later would clear the filter of the config.
void AAreaEffect::SetAttackInfo(const AttackInfo& attack) {
    _attack = attack;
    _affectedUnitsLayerMask = attack.CollisionMask;
    ClearModifierFilters();
    TowerController* tower = attack.Source.ParentTower.Get();
    if (tower && tower->Definition()) AddModifierFilter(tower->KindID());
}

bool AAreaEffect::Initialize(const std::shared_ptr<AAreaEffectConfig>& config) {
    if (!IsConfigValid(*config)) {
        Debug::LogError(fmt::format("Invalid config type passed to {}, got {}", Engine::Type::NameOf(*this), Engine::Type::NameOf(*config)), this);
        ClearAttack();
        return false;
    }
    // A pooled object still has its last config here, whose filter would otherwise stay in force.
    if (_config) RemoveModifierFilter(_config->AttributeScopeID());
    _config = config;
    if (!config->AttributeScopeID().empty()) AddModifierFilter(config->AttributeScopeID());
    ++_activation;
    _affectedUnits.clear();
    _elapsed = _intervalClock = _grown = 0;
    // The base values come before ApplyShape, because it reads the box stats to find the size.
    AreaEffectDuration().SetBaseValue(config->Duration());
    const AreaEffectShapeConfig* shape = config->Shape();
    AreaEffectBoxWidth().SetBaseValue(shape ? shape->BoxWidth : 0);
    AreaEffectBoxDepth().SetBaseValue(shape ? shape->BoxDepth : 0);
    AreaEffectGrowthSpeed().SetBaseValue(shape ? shape->GrowthPerSecond : 0);
    AreaEffectMaxGrowth().SetBaseValue(shape ? shape->MaxGrowth : 0);
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddReceiver(*this);
    ApplyShape();
    _statusApplier.Initialize(*config, _modifierFilters.empty() ? "" : _modifierFilters.front());
    _endAreaEffects.clear();
    for (const auto& followUp : config->OnEndAreaEffects()) AddEndAreaEffect(followUp);
    OnInitialize();
    // Until this is set, OnFrame, the trigger events and Terminate do nothing.
    _initialized = true;
    for (const auto& particles : _particles) {
        if (particles) particles->Play();
    }
    return true;
}

void AAreaEffect::OnFrame() {
    if (!_initialized) return;
    float deltaTime = FrameSeconds();
    // Goes backwards, because Leave erases entries. UnitExitedArea may cause further removals, so
    // the index is cut to the new size. Leave gets a copy of the reference, since the entry itself
    // is erased.
    for (std::size_t i = _affectedUnits.size(); i-- > 0;) {
        if (IUnit* unit = _affectedUnits[i].Get(); !unit || !unit->IsAlive()) Leave(UnitRef(_affectedUnits[i]));
        i = std::min(i, _affectedUnits.size());
    }
    if (AreaEffectSizeMultiplier() != _appliedSizeMultiplier) ApplyGrownScale();
    const AreaEffectShapeConfig* shape = _config->Shape();
    bool isBox = !_isShapeOverridden && shape && shape->Scaling == AreaEffectScaling::Box;
    // Bonuses can change the box during its life, but a scale set by OverrideShapeScale has
    // priority.
    if (isBox && _appliedBox != Engine::Vector2(AreaEffectBoxWidth(), AreaEffectBoxDepth())) {
        FindBoxScale();
        ApplyGrownScale();
    }
    Grow(deltaTime);
    std::uint32_t activation = _activation;
    // Applies at most once a frame and keeps the rest: with an interval of 0.5, a clock of 0.45
    // and a frame of 0.1 leave 0.05. The first application comes one interval after the start.
    if (_statusApplier.HasIntervalEffects() && (_intervalClock += deltaTime) >= _config->EffectInterval()) {
        _intervalClock -= _config->EffectInterval();
        ForEachUnit([this](IUnit& unit) { _statusApplier.ApplyIntervalTo(unit); });
    }
    // Stops if the effects have ended this area, because the object may already be in its pool or in use again.
    if (!_initialized || activation != _activation) return;
    bool isActive = Act(_elapsed, deltaTime);
    if (!_initialized || activation != _activation) return;
    _elapsed += deltaTime;
    if (!isActive) Terminate();
}

void AAreaEffect::Terminate() {
    // Clears the flag first, so that a nested or second call does nothing.
    if (!std::exchange(_initialized, false)) return;
    // Needs the attack and the filters, so it comes before ClearAttack.
    SpawnFollowUps();
    for (const UnitRef& unit : std::vector(_affectedUnits)) Leave(unit);
    _statusApplier.Terminate();
    OnTerminate();
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->RemoveReceiver(*this);
    ClearAttack();
    _effectSource = nullptr;
    // Comes last, because the listeners may hand the object back to its pool.
    _terminatedSignal.Dispatch();
}

// Lets living particles finish: remaining lives of 0.4 and 1.2 seconds mean a wait of 1.2.
Engine::Task<> AAreaEffect::DeactivateParticles() {
    float longestLife = 0;
    for (const auto& particles : _particles) {
        if (!particles) continue;
        particles->Stop();
        longestLife = std::max(longestLife, particles->RemainingLife());
    }
    if (longestLife > 0) co_await Engine::Seconds(longestLife);
}

void AAreaEffect::OnTriggerEnter(Engine::Collider&, Engine::Collider& other) {
    if (!_initialized || !Orvo::Utils::LayerExtensions::IsInLayerMask(other, _affectedUnitsLayerMask)) return;
    IDamageable* target = CombatUtility::TryGetDamageableFromCollider(other);
    IUnit* unit = target && target->IsAlive() ? &target->Unit() : nullptr;
    if (!unit || (!_config->ApplyToSelf() && _effectSource == unit)) return;
    // A unit with several colliders enters only once. Without an attack the mask is 0, and no unit
    // gets this far.
    if (std::ranges::find(_affectedUnits, UnitRef(unit)) != _affectedUnits.end()) return;
    _affectedUnits.emplace_back(unit);
    UnitEnteredArea(*unit);
}

void AAreaEffect::OnTriggerExit(Engine::Collider&, Engine::Collider& other) {
    IDamageable* target = _initialized ? CombatUtility::TryGetDamageableFromCollider(other) : nullptr;
    if (target) Leave(UnitRef(target));
}

// Reports an exit only if the unit was in the list and still exists, so a second call for the same
// unit does nothing.
void AAreaEffect::Leave(const UnitRef& unit) {
    IUnit* leavingUnit = unit.Get();
    if (std::erase(_affectedUnits, unit) > 0 && leavingUnit) UnitExitedArea(*leavingUnit);
}

void AAreaEffect::ApplyShape() {
    // Kept from the first use, because the scale is later overwritten and a reused object would
    // take the old size for its own.
    if (!_baseScale) _baseScale = GetTransform().LocalScale();
    _isShapeOverridden = false;
    const AreaEffectShapeConfig* shape = _config->Shape();
    if (shape && shape->Scaling == AreaEffectScaling::Box) {
        auto* collider = GetComponent<Engine::Collider>();
        if (!Engine::Is<Engine::BoxCollider>(collider)) {
            Debug::LogError(fmt::format("[{}] Box scaling needs a BoxCollider on the effect, found {} - the trigger will not match the visuals.",
                                        Name(), collider ? Engine::Type::NameOf(*collider) : "no collider"),
                            this);
        }
        FindBoxScale();
    } else {
        _shapeScale = {_config->AreaRadius(), _baseScale->y, _config->AreaRadius()};
    }
    ApplyGrownScale();
}

void AAreaEffect::FindBoxScale() {
    Battlefield* field = CurrentLevel::Battlefield();
    float arena = field ? field->ArenaSize : 0;
    _appliedBox = {AreaEffectBoxWidth(), AreaEffectBoxDepth()};
    // A length of 0 or less keeps the prefab's own scale. A relative one is a share of the arena:
    // 0.5 of 20 gives 10. Without a battlefield it counts as it is.
    auto scaleOf = [&](float length, bool isRelative, float ownValue) {
        return length <= 0 ? ownValue : isRelative && arena > 0 ? length * arena : length;
    };
    const AreaEffectShapeConfig& shape = *_config->Shape();
    _shapeScale = {scaleOf(_appliedBox.x, shape.WidthIsRelative, _baseScale->x), _baseScale->y,
                   scaleOf(_appliedBox.y, shape.DepthIsRelative, _baseScale->z)};
}

void AAreaEffect::ApplyGrownScale() {
    // Stores the value before the clamp, so OnFrame doesn't see a change each frame for a negative
    // one.
    _appliedSizeMultiplier = AreaEffectSizeMultiplier();
    float size = std::max(_appliedSizeMultiplier, 0.0f);
    Vector3 axes = _config && _config->Shape() ? _config->Shape()->GrowthAxes : Vector3(0, 0, 0);
    // Growth is added after the multiplier and isn't scaled by it: a width of 2 with a multiplier
    // of 1.5 and a growth of 0.5 along x gives 3.5. The height takes no multiplier.
    GetTransform().SetLocalScale(_shapeScale * Vector3(size, 1, size) + axes * _grown);
}

void AAreaEffect::Grow(float deltaTime) {
    float maxGrowth = AreaEffectMaxGrowth(), speed = AreaEffectGrowthSpeed();
    if (maxGrowth <= 0 || speed <= 0 || _grown >= maxGrowth) return;
    // Stops exactly at the maximum: at speed 2 and a maximum of 3, after 1.5 seconds.
    _grown = std::min(_grown + speed * deltaTime, maxGrowth);
    ApplyGrownScale();
}

// Keeps the height of the prefab. The size multiplier and the growth still apply on top.
void AAreaEffect::OverrideShapeScale(const Vector3& scale) {
    if (!_baseScale) _baseScale = GetTransform().LocalScale();
    _shapeScale = {scale.x, _baseScale->y, scale.z};
    _isShapeOverridden = true;
    ApplyGrownScale();
}

void AAreaEffect::AddEndAreaEffect(std::shared_ptr<AreaEffectFollowUp> followUp) {
    // Compares pointers, so the same follow-up object is added only once.
    bool isNew = followUp && followUp->IsValid() && std::ranges::find(_endAreaEffects, followUp) == _endAreaEffects.end();
    if (isNew) _endAreaEffects.push_back(std::move(followUp));
}

bool AAreaEffect::RollFollowUp(const AreaEffectFollowUp& followUp) {
    // A copy, so that the follow-up's filter doesn't stay with the area.
    std::vector<std::string> filters = _modifierFilters;
    if (!followUp.AttributeScopeID().empty()) filters.emplace_back(followUp.AttributeScopeID());
    float chance = ChanceWithBonuses(followUp.ChanceToApply, std::move(filters));
    return chance >= 1 || Engine::Random::Value() < chance;
}

void AAreaEffect::SpawnFollowUps() {
    auto* areas = AGame::Service<AreaEffectSpawner>();
    for (const auto& followUp : std::vector(_endAreaEffects)) {
        if (!areas || !RollFollowUp(*followUp)) continue;
        AAreaEffect* next = areas->SpawnAreaEffect(followUp->AreaEffect, GetTransform().Position(), _attack ? &*_attack : nullptr);
        if (!next) continue;
        next->GetTransform().SetRotation(GetTransform().Rotation());
        // Replaces the shape that Initialize has just set. The height isn't taken over.
        if (followUp->MatchSize && followUp->SizeMultiplier > 0) next->OverrideShapeScale(GetTransform().LocalScale() * followUp->SizeMultiplier);
    }
}

void AAreaEffect::Describe(Engine::TypeBuilder<AAreaEffect>& type) { type.Field<&AAreaEffect::_particles>(); }

AAreaEffect* AreaEffectSpawner::SpawnAreaEffect(const AreaEffectWithConfig& area, const Vector3& position, const AttackInfo* attack) {
    auto* pools = AGame::Service<LevelPools>();
    if (!area.IsValid()) {
        Debug::LogError("Invalid area effect or config", this);
        return nullptr;
    }
    AAreaEffect* spawned = pools ? pools->GetInstance(area.Prefab.Get(), position, Engine::Quaternion(1, 0, 0, 0), _areaEffectParent.Get()) : nullptr;
    if (!spawned) return nullptr;
    if (attack) spawned->SetAttackInfo(*attack);
    if (!spawned->Initialize(area.Config)) {
        // The listener that returns the object isn't set yet, so that is done here.
        pools->ReturnInstance(spawned);
        return nullptr;
    }
    Engine::Ref<AAreaEffect> effect = spawned;
    // The coroutine takes its values as parameters, which live in its frame; captures could die
    // with the lambda while it waits. The count is compared after the wait, so an object already
    // in use again isn't returned.
    spawned->TerminatedSignal().AddOnce({this, [effect] {
                                             [](Engine::Ref<AAreaEffect> endedEffect, Engine::Ref<LevelPools> home) -> Engine::Task<> {
                                                 std::uint32_t activation = endedEffect->Activation();
                                                 co_await endedEffect->DeactivateParticles();
                                                 if (home && endedEffect && endedEffect->Activation() == activation)
                                                     home->ReturnInstance(endedEffect.Get());
                                             }(effect, AGame::Service<LevelPools>());
                                         }});
    _spawnedSignal.Dispatch(*spawned);
    return spawned;
}

static Engine::Task<> MoveWithCarrier(CarriedAreaEffect carried, Engine::Ref<AAreaEffect> area, std::uint32_t activation,
                                      Engine::Ref<AProjectile> carrier) {
    // Read once, so the carrier's scale isn't multiplied in again each frame.
    Engine::Vector3 ownScale = area->ShapeScale();
    while (area && area->IsInitialized() && area->Activation() == activation) {
        if (!carrier || carrier->IsDestroyed()) {
            // Otherwise the area stays where the carrier was last.
            if (carried.TerminateWithCarrier) area->Terminate();
            co_return;
        }
        Engine::Transform& from = carrier->GetTransform();
        area->GetTransform().SetPosition(from.Position());
        if (carried.FollowRotation) area->GetTransform().SetRotation(from.Rotation());
        if (carried.FollowScale) area->OverrideShapeScale(ownScale * from.LocalScale());
        co_await Engine::NextFrame();
    }
}

AAreaEffect* AttachAreaEffect(const CarriedAreaEffect& carried, AProjectile& carrier) {
    auto* areas = AGame::Service<AreaEffectSpawner>();
    AAreaEffect* area = areas ? areas->SpawnAreaEffect(carried.AreaEffect, carrier.GetTransform().Position(), &carrier.Attack()) : nullptr;
    // The activation lets the task stop when the object is used for another area.
    if (area) MoveWithCarrier(carried, area, area->Activation(), &carrier);
    return area;
}

void AreaEffectSpawner::Describe(Engine::TypeBuilder<AreaEffectSpawner>& type) { type.Field<&AreaEffectSpawner::_areaEffectParent>(); }

}  // namespace Entities::Level
