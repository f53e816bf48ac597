#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/level/fight/units/xp_orbs/XpOrb.h"

namespace Entities::Level {

class EnemyController;

// The crate that an elite drops. It jumps out of the enemy, lands beside it and opens.
class SkillChoiceFlyingEntity : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkillChoiceFlyingEntity>& type);

    // Lets the crate jump from spawnFrom to land. side is the direction of the jump: -1 for left, 1 for right. The task completes when the lid opens,
    // and is cancelled if CleanUp is called earlier.
    Engine::Task<> PlayLanding(const Engine::Vector3& spawnFrom, const Engine::Vector3& land, float side);
    void Despawn(Engine::Action<> onDone);
    void CleanUp();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { CleanUp(); }
    void OnLateFrame() override;

private:
    void Open();
    Engine::Transform& Visual() const { return _visual ? *_visual : GetTransform(); }

    Engine::Ref<Engine::Transform> _visual;  // rotated and scaled separately, so that the shadow isn't affected
    Engine::Ref<Engine::SpriteRenderer> _renderer;
    Engine::Ref<Engine::Sprite> _closedSprite;
    Engine::Ref<Engine::Sprite> _openSprite;
    Engine::Ref<Engine::StageObject> _lid;  // the lid, which disappears when the crate opens; only used for crates with a 3D model
    GroundShadow _shadow;
    float _landingDuration = 0.57f;
    Engine::Vector2 _hopHeightRange{1.9f, 2.5f};
    float _baseScale = 1.15f;
    float _spawnScale = 0.1f;
    bool _animateInitialSpin = true;
    float _initialSpinDegrees = 180;
    Engine::Vector3 _landSquash{0.25f, -0.25f, 0};
    float _landSquashDuration = 0.2f;
    float _openDelay = 0.68f;
    Engine::Vector3 _openPunch{0.2f, 0.3f, 0};
    float _openPunchDuration = 0.3f;
    float _despawnDuration = 0.2f;

    Engine::Ref<Engine::Sequence> _sequence;
    Engine::Vector3 _restingPosition{0, 0, 0};
    std::optional<Engine::Completion<>> _opened;
};

// Plays the animation between the death of an elite and its skill choice: a crate opens, and orbs fly from it to the hero. Several can play at the
// same time.
class SkillChoiceFlyingEntitiesController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SkillChoiceFlyingEntitiesController>& type);

    // Completes when the last orb has arrived, or immediately if nothing can be shown.
    Engine::Task<> PlayAnimation(const EnemyController* enemy);
    Engine::Task<> PlayAnimation(Engine::Vector3 killPosition);

protected:
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    struct EliteDrop {
        Engine::Ref<SkillChoiceFlyingEntity> Crate;
        std::vector<Engine::Ref<XpOrb>> Orbs;
        Engine::Completion<> Arrived;
        bool OrbsLaunched = false;
        bool Finished = false;
        bool Despawning = false;
    };
    using Drop = std::shared_ptr<EliteDrop>;

    Engine::Task<> RunDrop(Drop drop, Engine::Vector3 killPosition, std::stop_token token);
    float SpawnOrbs(EliteDrop& drop, const Engine::Vector3& land);
    void LaunchOrbs(EliteDrop& drop);
    static void FinishDrop(EliteDrop& drop);
    void ReturnCrate(EliteDrop& drop);
    void ReturnOrbs(EliteDrop& drop);
    void OnSkillChoiceOpened();

    Engine::Ref<SkillChoiceFlyingEntity> _skillChoiceFlyingEntityPrefab;
    Engine::Vector2 _landSidewaysRange{0.8f, 1.2f};
    glm::ivec2 _orbCountRange{14, 18};
    Engine::Vector2 _orbScaleMultiplierRange{0.6f, 1.8f};
    Engine::Vector2 _orbScatterRadiusRange{0.25f, 0.5f};
    float _orbBurstStrength = 0.2f;
    float _orbEjectMultiplier = 0.45f;
    float _orbSpawnHeight = 0.6f;
    glm::ivec2 _orbSpawnGroupSizeRange{3, 5};
    float _orbSpawnStagger = 0.06f;
    float _orbRestDuration = 0.85f;
    float _orbFlightSpeedMultiplier = 1.15f;

    std::vector<Drop> _drops;
    std::vector<int> _orbSlices;
    std::stop_source _spawnCancellation;
    bool _nextGoLeft = false;
};

}  // namespace Entities::Level
