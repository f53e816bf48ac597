/*
 * Turns an amount of experience into pooled orbs and then into run currency. GrantXp goes through
 * TryDropOrb, which splits the amount and puts the orbs into _active; OnFrame lets them age,
 * starts them with CollectAll and moves them with TickCollectingOrbs. On arrival the value of an
 * orb moves into _pendingXp, which GrantPendingXp pays out once nothing is in flight. _active
 * holds orbs on the ground and in flight alike, and _inFlight counts the flying ones, so the two
 * must change together.
 */
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"

#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/IDraft.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Engine::Random;
using Engine::Vector3;
using Orvo::Core::AGame;

bool XpOrbsController::IsXpLevelingActive() const {
    const RunInstance* run = CurrentLevel::Run();
    return run && run->LevelContext().SkillChoices().Get(LevelSkillChoiceTrigger::OnLevelUp);
}

void XpOrbsController::OnStart() {
    CurrentLevel::Unloaded().AddListener({this, &XpOrbsController::ClearAll});
    if (!CanDropOrbs()) return;
    while (static_cast<int>(_pool.size()) < _prewarmCount) _pool.emplace_back(CreateOrb());
}

static bool TryAddXp(int xp) {
    auto* money = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* globalData = Orvo::Currencies::CurrencyGlobalData::Instance();
    if (!money || !globalData || !globalData->RunXP) return false;
    money->AddCurrency({globalData->RunXP.Get(), static_cast<double>(xp)});
    return true;
}

void XpOrbsController::GrantXp(int xp, const Vector3& position, int orbCount) {
    auto* orbs = AGame::Service<XpOrbsController>();
    if (!orbs || !orbs->TryDropOrb(xp, position, orbCount)) TryAddXp(xp);
}

bool XpOrbsController::TryDropOrb(int xp, const Vector3& position, int orbCount) {
    if (xp <= 0 || !CanDropOrbs()) return false;
    int count = std::max(orbCount, 1);
    float burst = GetBurstStrength(count);
    float radius = _scatterRadius * (1 + (_scatterBurstMultiplier - 1) * burst);
    float baseAngle = Random::Range(0.0f, 2 * glm::pi<float>());
    for (int i = 0; i < count && xp > 0; ++i) {
        // An orb takes an equal part of what is left and the last one takes the rest, so rounding
        // loses nothing: 10 over 3 orbs gives 3, 3 and 4. A share is at least 1, so 2 over 5 orbs
        // gives two orbs and the loop ends early.
        int share = i == count - 1 ? xp : std::max(1, xp / (count - i));
        SpawnOrMergeOrb(share, GetDropPosition(position, i, count, baseAngle, radius), position, burst, _dropStaggerPerOrb * static_cast<float>(i));
        xp -= share;
    }
    return true;
}

float XpOrbsController::GetBurstStrength(int orbCount) const {
    int lowest = std::max(_burstOrbCountRange.x, 1), highest = std::max(lowest, _burstOrbCountRange.y);
    // Equal bounds would divide by zero below, so they act as a threshold. Otherwise the count is
    // mapped linearly: with the range 1 to 8, 1 orb gives 0, 4 orbs give 3/7, and 8 or more give
    // 1.
    if (lowest == highest) return orbCount < highest ? 0 : 1;
    return std::clamp(static_cast<float>(orbCount - lowest) / static_cast<float>(highest - lowest), 0.0f, 1.0f);
}

Vector3 XpOrbsController::GetDropGroundPosition(const Vector3& position) const {
    return {position.x, _useFixedHeight ? _fixedHeight : position.y, position.z + _dropZOffset};
}

Vector3 XpOrbsController::GetDropPosition(const Vector3& enemy, int index, int count, float baseAngle, float radius) const {
    Vector3 position = GetDropGroundPosition(enemy);
    if (radius <= 0) return position;
    float slice = 2 * glm::pi<float>() / static_cast<float>(count);
    // The circle is cut into one slice per orb, and the jitter shifts the orb by a part of its
    // slice. With 4 orbs and a jitter of 0.5, a slice is 90 degrees and the shift at most 22.5 to
    // either side, so neighbours keep apart.
    float angle = count < 2 ? baseAngle : slice * static_cast<float>(index) + baseAngle + slice * Random::Range(-0.5f, 0.5f) * _scatterAngleJitter;
    float distance = Random::Range(_scatterInnerRatio * radius, radius);
    return position + Vector3(std::cos(angle), 0, std::sin(angle)) * distance;
}

void XpOrbsController::SpawnOrMergeOrb(int xp, const Vector3& drop, const Vector3& from, float burst, float delay) {
    // The front orb may already be flying. That does no harm, as its value moves into _pendingXp
    // only when it arrives.
    if (ActiveOrbCount() >= _maxActiveOrbs && _active.front()) return _active.front()->MergeXp(xp);
    XpOrb* orb = TakeOrb(drop);
    orb->Initialize(xp, from, burst, delay);
    _active.emplace_back(orb);
}

XpOrb* XpOrbsController::SpawnCosmeticOrb(const Vector3& restPosition, const Vector3& from, float burst, float delay, float scaleMultiplier,
                                          float ejectMultiplier) {
    XpOrb* orb = TakeOrb(restPosition);
    // The orb isn't added to _active, so neither ClearAll nor the limit on active orbs takes
    // account of it.
    orb->Initialize(0, from, burst, delay, scaleMultiplier, ejectMultiplier);
    return orb;
}

XpOrb* XpOrbsController::CreateOrb() {
    XpOrb& orb = Engine::Instantiate(*_orbPrefab, _orbsRoot ? &_orbsRoot->GetObject() : nullptr);
    orb.GetObject().SetActive(false);
    return &orb;
}

XpOrb* XpOrbsController::TakeOrb(const Vector3& position) {
    XpOrb* orb = nullptr;
    // References to orbs that were destroyed in the meantime are null and are thrown away until a
    // usable one turns up.
    while (!orb && !_pool.empty()) {
        orb = _pool.back().Get();
        _pool.pop_back();
    }
    if (!orb) orb = CreateOrb();
    orb->GetTransform().SetPosition(position);
    orb->GetTransform().SetLocalRotation(_orbPrefab->GetTransform().LocalRotation());
    orb->GetObject().SetActive(true);
    return orb;
}

void XpOrbsController::Return(XpOrb& orb) {
    orb.GetObject().SetActive(false);
    _pool.emplace_back(&orb);
}

int XpOrbsController::UncollectedXp() const {
    int sum = _pendingXp;
    for (const auto& orb : _active) sum += orb ? orb->XpValue() : 0;
    return sum;
}

std::optional<Vector3> XpOrbsController::TryGetCollectTargetPosition() const {
    if (_heroPlace) return _heroPlace->Position() + _targetOffset;
    PlayerController* hero = CurrentLevel::Get<PlayerController>();
    return hero ? std::optional(hero->Position() + _targetOffset) : std::nullopt;
}

void XpOrbsController::CollectAll() {
    std::optional<Vector3> target = TryGetCollectTargetPosition();
    if (!target) return;
    int started = 0;
    for (const auto& orb : _active) {
        // Skipping orbs in flight lets CollectAll be called again without counting them twice in
        // _inFlight.
        if (!orb || orb->IsCollecting()) continue;
        orb->StartCollecting(_staggerPerOrb * static_cast<float>(started++), _startSpeed, *target);
        ++_inFlight;
    }
}

void XpOrbsController::OnFrame() {
    float deltaTime = FrameSeconds();
    // Must run once per frame, because it also counts down the hold. Arrivals are handled before
    // the payout, so the experience of the last orb can be granted in the frame in which it
    // arrives.
    bool isHeld = IsHeldBySkillChoice(deltaTime);
    if (_inFlight > 0) TickCollectingOrbs(deltaTime);
    if (_pendingXp > 0 && _inFlight <= 0 && !isHeld) GrantPendingXp();
    if (GroundedOrbCount() <= 0) {
        _age = 0;
    } else if (_autoCollect) {
        _age += deltaTime;
        // The age keeps growing during a hold, so overdue orbs start as soon as the hold ends.
        if (_age < _oldestOrbLifetime || isHeld) return;
        _age = 0;
        CollectAll();
    }
}

bool XpOrbsController::IsHeldBySkillChoice(float deltaTime) {
    auto* draft = _postponeDuringSkillChoice ? AGame::Service<IDraft>() : nullptr;
    if (!draft) return false;
    if (draft->IsChoosing()) {
        // Renewed in each frame of the choice, so the delay runs from the end of the choice.
        _skillChoiceHold = _postSkillChoiceDelay;
        return true;
    }
    if (_skillChoiceHold <= 0) return false;
    _skillChoiceHold -= deltaTime;
    return true;
}

void XpOrbsController::TickCollectingOrbs(float deltaTime) {
    std::optional<Vector3> target = TryGetCollectTargetPosition();
    if (!target) return;
    for (std::size_t i = _active.size(); i-- > 0;) {
        Engine::Ref<XpOrb> orb = _active[i];
        if (orb && !orb->TickCollecting(*target, deltaTime, _flight)) continue;
        _active.erase(_active.begin() + static_cast<std::ptrdiff_t>(i));
        --_inFlight;
        if (!orb) continue;
        _pendingXp += orb->XpValue();
        _orbCollected.Dispatch(*orb);
        if (orb) Return(*orb);
        // A listener may have shortened _active, for example through ClearAll, so the index is
        // brought back into range. As the orb was erased before the signal, ClearAll can't put it
        // into the pool a second time.
        i = std::min(i, _active.size());
    }
    _inFlight = std::max(_inFlight, 0);
}

void XpOrbsController::GrantPendingXp() {
    // The sum is set to zero before the payout, so a failure is logged once and not again in the
    // next frame.
    if (TryAddXp(std::exchange(_pendingXp, 0))) return;
    Debug::LogError("[XpOrbsController] No XP currency definition known — collected XP was dropped.", this);
}

void XpOrbsController::ClearAll() {
    for (const auto& orb : std::exchange(_active, {})) {
        if (orb) Return(*orb);
    }
    _inFlight = _pendingXp = 0;
    _age = _skillChoiceHold = 0;
}

void XpOrbsController::Describe(Engine::TypeBuilder<XpOrbsController>& type) {
    using Self = XpOrbsController;
    type.Fields<&Self::_enabled, &Self::_orbPrefab, &Self::_orbsRoot, &Self::_heroPlace, &Self::_dropZOffset, &Self::_scatterRadius,
                &Self::_scatterInnerRatio, &Self::_scatterAngleJitter, &Self::_burstOrbCountRange, &Self::_scatterBurstMultiplier,
                &Self::_dropStaggerPerOrb, &Self::_useFixedHeight, &Self::_fixedHeight, &Self::_prewarmCount, &Self::_autoCollect,
                &Self::_oldestOrbLifetime, &Self::_postponeDuringSkillChoice, &Self::_postSkillChoiceDelay, &Self::_targetOffset, &Self::_startSpeed,
                &Self::_staggerPerOrb, &Self::_flight>();
    // SpawnOrMergeOrb reads the front of _active once the limit is reached. With a limit of 0 the
    // list could still be empty then, hence the lower bound.
    type.Field<&Self::_maxActiveOrbs>().AtLeast(1);
}

}  // namespace Entities::Level
