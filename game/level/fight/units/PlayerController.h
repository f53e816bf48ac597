#pragma once

#include "game/level/fight/Fwd.h"
#include "game/level/fight/units/AUnitController.h"

namespace Entities::Level {

// The hero, who stands behind the towers and owns them. The level is lost if the hero dies.
class PlayerController : public WithStats<AUnitController, Stat<ICriticalChanceVariableOwner>, Stat<ICriticalDamageVariableOwner>,
                                          Stat<IDodgeChanceVariableOwner>, Stat<IMaxShieldVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<PlayerController>& type);

    void Initialize() override;
    UnitKind Kind() const final { return UnitKind::Hero; }
    // Reduces the shield first, by the unchanged damage. The rest of the damage is multiplied by the hero's factor for taken damage and reduces the
    // health.
    float TakeDamage(float damage) override;
    float Shield() const { return _shield; }
    void SetShield(float shield);
    // Returns the part of the maximum shield that comes from bonuses. A battle starts with this shield; towers can add the rest.
    float ShieldBonus() const { return std::max(MaxShield() - MaxShield().BaseValue(), 0.0f); }
    Engine::Signal<float, float>& ShieldChangedSignal() { return _shieldChanged; }
    bool IsImmortal = false;
    void OnAttacked(AttackProcessingData& attack) override;   // rolls the chance to dodge
    void OnAttacking(AttackProcessingData& attack) override;  // adds the chance of a critical hit; enemies have none

    std::uint32_t TargetCollisionMask() const override;
    Engine::Vector3 GetPositionInTime(float) const override { return Position(); }
    Engine::Vector3 GetRandomTargetPosition(const AttackerPosition& attacker) const override;
    Engine::Vector3 GetRandomTargetPositionInTime(const AttackerPosition& attacker, float) const override {
        return GetRandomTargetPosition(attacker);
    }
    Engine::Vector3 GetFrontPosition() const override;
    Engine::Vector3 GetArenaStartPosition() const;

    Level::GridController* GridController() const { return _gridController.Get(); }
    Engine::Transform& AttachmentAnchor() const;
    PlayerAttachmentsManager* AttachmentsManager() const { return _attachmentsManager.Get(); }
    PlayerAttachmentController* AddAttachment(PlayerAttachmentDefinition& definition, bool startEnabled);
    bool RemoveAttachment(const PlayerAttachmentDefinition& definition);
    void RemoveAllAttachments();

protected:
    void OnDestroy() override;

private:
    void OnMaxHealthChanged();
    void OnMaxShieldChanged();

    Engine::Ref<Engine::Transform> _playerFrontPosition;  // point from which enemies keep their distance
    Engine::Ref<Engine::Transform> _arenaStartPosition;   // end of the arena that is nearer to the hero
    Engine::Ref<ShieldController> _shieldController;
    Engine::Ref<Level::GridController> _gridController;
    std::vector<Engine::Ref<Engine::Transform>> _targetTransforms;  // points that enemies aim at
    Engine::Ref<Engine::Transform> _attachmentAnchor;               // parent of attachments
    Engine::Ref<PlayerAttachmentsManager> _attachmentsManager;
    float _mostHealth = 0;
    float _shield = 0;
    float _shieldBonus = 0;
    Engine::Signal<float, float> _shieldChanged;
};

}  // namespace Entities::Level
