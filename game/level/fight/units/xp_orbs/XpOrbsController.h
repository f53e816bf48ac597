#pragma once

#include "framework/core/game/AService.h"
#include "game/level/fight/units/xp_orbs/XpOrb.h"

namespace Entities::Level {

// Drops the experience of killed enemies as orbs. They lie on the ground for some seconds, then all of them fly to the hero. The experience is
// granted when the last one has arrived.
class XpOrbsController : public Orvo::Core::AService<XpOrbsController> {
public:
    static void Describe(Engine::TypeBuilder<XpOrbsController>& type);

    // Drops orbs, or adds the experience at once if this level has no orbs.
    static void GrantXp(int xp, const Engine::Vector3& position, int orbCount);
    // Drops orbs with this experience. If this level has no orbs or xp isn't positive, grants no experience and returns false.
    bool TryDropOrb(int xp, const Engine::Vector3& position, int orbCount);
    bool CanDropOrbs() const { return _enabled && _orbPrefab && _orbsRoot && IsXpLevelingActive(); }
    // Returns whether the player gets skills for experience in this level.
    bool IsXpLevelingActive() const;
    void CollectAll();
    void ClearAll();
    std::optional<Engine::Vector3> TryGetCollectTargetPosition() const;
    Engine::Vector3 GetDropGroundPosition(const Engine::Vector3& position) const;

    // Creates an orb without experience for other things that fly to the hero. The caller owns it and must return it with ReturnCosmeticOrb.
    XpOrb* SpawnCosmeticOrb(const Engine::Vector3& restPosition, const Engine::Vector3& from, float burst, float delay, float scaleMultiplier,
                            float ejectMultiplier);
    void ReturnCosmeticOrb(XpOrb& orb) { Return(orb); }
    void NotifyPickupCollected() { _pickupCollected.Dispatch(); }
    const XpOrbFlightParams& FlightParams() const { return _flight; }
    float StartSpeed() const { return _startSpeed; }
    float StaggerPerOrb() const { return _staggerPerOrb; }

    int ActiveOrbCount() const { return static_cast<int>(_active.size()); }
    int GroundedOrbCount() const { return ActiveOrbCount() - _inFlight; }
    int UncollectedXp() const;  // returns the experience that was dropped, but hasn't been granted yet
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
    Engine::Ref<XpOrb> _orbPrefab;              // template of an orb
    Engine::Ref<Engine::Transform> _orbsRoot;   // parent of all orbs
    Engine::Ref<Engine::Transform> _heroPlace;  // place to which orbs fly; if null, they fly to the hero
    float _dropZOffset = 0.25f;                 // distance along the z axis between the enemy and its orbs
    float _scatterRadius = 0.35f;               // greatest distance from the enemy
    float _scatterInnerRatio = 0.35f;           // least distance, as a fraction of scatterRadius
    float _scatterAngleJitter = 0.5f;
    glm::ivec2 _burstOrbCountRange{1, 8};  // number of orbs for the weakest and the strongest burst
    float _scatterBurstMultiplier = 2;     // factor of scatterRadius in the strongest burst
    float _dropStaggerPerOrb = 0.035f;     // seconds between two orbs of one enemy
    bool _useFixedHeight = true;           // if true, orbs drop at the height fixedHeight; if false, at the height of the enemy
    float _fixedHeight = -0.28f;
    int _maxActiveOrbs = 200;                   // most orbs at once; further experience is added to the oldest one
    int _prewarmCount = 40;                     // number of orbs that are created at the start
    bool _autoCollect = true;                   // if true, all orbs are collected when the oldest one has existed for oldestOrbLifetime
    float _oldestOrbLifetime = 5;               // seconds that orbs lie on the ground before they are collected automatically
    bool _postponeDuringSkillChoice = true;     // if true, orbs wait on the ground while the player chooses a card
    float _postSkillChoiceDelay = 1;            // seconds that orbs still wait after the choice
    Engine::Vector3 _targetOffset{0, 0.5f, 0};  // added to the position of the hero
    float _startSpeed = 1.5f;                   // speed at the start of the flight
    float _staggerPerOrb = 0.02f;               // seconds between the starts of two orbs
    XpOrbFlightParams _flight;

    std::vector<Engine::Ref<XpOrb>> _active;  // oldest first
    std::vector<Engine::Ref<XpOrb>> _pool;
    float _age = 0;  // seconds since the first orb was dropped
    float _skillChoiceHold = 0;
    int _inFlight = 0;
    int _pendingXp = 0;
    Engine::Signal<XpOrb&> _orbCollected;
    Engine::Signal<> _pickupCollected;
};

}  // namespace Entities::Level
