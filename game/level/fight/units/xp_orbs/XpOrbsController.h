#pragma once

#include "framework/core/game/AService.h"
#include "game/level/fight/units/xp_orbs/XpOrb.h"

namespace Entities::Level {

class PlayerController;

// The experience that enemies leave. It lies on the ground for a while, then all of it flies to the hero, and counts when the
// last drop has arrived.
class XpOrbsController : public Orvo::Core::AService<XpOrbsController> {
public:
    static void Describe(Engine::TypeBuilder<XpOrbsController>& type);

    // Drops orbs, or adds the experience at once if this level has no orbs.
    static void GrantXp(int xp, const Engine::Vector3& position, int orbCount);
    // Returns false if this level has no orbs or xp isn't positive. Nothing is granted then.
    bool TryDropOrb(int xp, const Engine::Vector3& position, int orbCount);
    bool CanDropOrbs() const { return _enabled && _orbPrefab && _orbsRoot && IsXpLevelingActive(); }
    // Whether experience brings skills in this level.
    bool IsXpLevelingActive() const;
    void CollectAll();
    void ClearAll();
    std::optional<Engine::Vector3> TryGetCollectTargetPosition() const;
    Engine::Vector3 GetDropGroundPosition(const Engine::Vector3& position) const;

    // For others who let things fly to the hero. They own such an orb, and give it back.
    XpOrb* SpawnCosmeticOrb(const Engine::Vector3& rest, const Engine::Vector3& from, float burst, float delay, float scaleMultiplier,
                            float ejectMultiplier);
    void ReturnCosmeticOrb(XpOrb& orb) { Return(orb); }
    void NotifyPickupCollected() { _pickupCollected.Dispatch(); }
    const XpOrbFlightParams& FlightParams() const { return _flight; }
    float StartSpeed() const { return _startSpeed; }
    float StaggerPerOrb() const { return _staggerPerOrb; }

    int ActiveOrbCount() const { return static_cast<int>(_active.size()); }
    int GroundedOrbCount() const { return ActiveOrbCount() - _inFlight; }
    int UncollectedXp() const;  // what isn't the hero's yet
    Engine::Signal<XpOrb&>& OrbCollectedSignal() { return _orbCollected; }
    Engine::Signal<>& PickupCollectedSignal() { return _pickupCollected; }

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    float GetBurstStrength(int orbCount) const;
    Engine::Vector3 GetDropPosition(const Engine::Vector3& enemy, int index, int count, float baseAngle, float radius) const;
    void SpawnOrMergeOrb(int xp, const Engine::Vector3& drop, const Engine::Vector3& from, float burst, float delay);
    XpOrb* TakeOrb(const Engine::Vector3& position);
    XpOrb* CreateOrb();
    void Return(XpOrb& orb);
    bool IsHeldBySkillChoice(float deltaTime);
    void TickCollectingOrbs(float deltaTime);
    void GrantPendingXp();

    bool _enabled = true;
    Engine::Ref<XpOrb> _orbPrefab;
    Engine::Ref<Engine::Transform> _orbsRoot;
    Engine::Ref<Engine::Transform> _heroPlace;  // orbs follow it; else the hero himself
    float _dropZOffset = 0.25f;
    float _scatterRadius = 0.35f;
    float _scatterInnerRatio = 0.35f;
    float _scatterAngleJitter = 0.5f;
    glm::ivec2 _burstOrbCountRange{1, 8};
    float _scatterBurstMultiplier = 2;
    float _dropStaggerPerOrb = 0.035f;
    bool _useFixedHeight = true;
    float _fixedHeight = -0.28f;
    int _maxActiveOrbs = 200;
    int _prewarmCount = 40;
    bool _autoCollect = true;
    float _oldestOrbLifetime = 5;
    bool _postponeDuringSkillChoice = true;
    float _postSkillChoiceDelay = 1;
    Engine::Vector3 _targetOffset{0, 0.5f, 0};
    float _startSpeed = 1.5f;
    float _staggerPerOrb = 0.02f;
    XpOrbFlightParams _flight;

    std::vector<Engine::Ref<XpOrb>> _active;  // oldest first
    std::vector<Engine::Ref<XpOrb>> _pool;
    float _age = 0;  // how long orbs have lain on the ground
    float _skillChoiceHold = 0;
    int _inFlight = 0;
    int _pendingXp = 0;
    Engine::Signal<XpOrb&> _orbCollected;
    Engine::Signal<> _pickupCollected;
};

}  // namespace Entities::Level
