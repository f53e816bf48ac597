#pragma once

#include "game/level/fight/units/AUnitController.h"

namespace Entities::Level {

class GridController;
class PlayerAttachmentController;
class PlayerAttachmentDefinition;
class PlayerAttachmentsManager;
class ShieldController;

// The hero. He stands behind his towers, owns all that they shoot, and the level is lost with him.
class PlayerController : public WithStats<AUnitController,
                                          Stat<ICriticalChanceVariableOwner>,
                                          Stat<ICriticalDamageVariableOwner>,
                                          Stat<IDodgeChanceVariableOwner>,
                                          Stat<IMaxShieldVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<PlayerController>& type);

    void Initialize() override;
    UnitKind Kind() const final { return UnitKind::Hero; }
    // The shield takes the raw damage first.
    float TakeDamage(float damage) override;
    float Shield() const { return _shield; }
    void SetShield(float shield);
    // With what he begins a battle: the part of it that his bonuses bring. His helpers fill the rest.
    float ShieldBonus() const { return std::max(MaxShield() - MaxShield().BaseValue(), 0.0f); }
    Engine::Signal<float, float>& ShieldChangedSignal() { return _shieldChanged; }
    bool IsImmortal = false;
    void OnAttacked(AttackProcessingData& attack) override;   // he may dodge
    void OnAttacking(AttackProcessingData& attack) override;  // only his hits are ever critical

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

    Engine::Ref<Engine::Transform> _playerFrontPosition;
    Engine::Ref<Engine::Transform> _arenaStartPosition;
    Engine::Ref<ShieldController> _shieldController;
    Engine::Ref<Level::GridController> _gridController;
    std::vector<Engine::Ref<Engine::Transform>> _targetTransforms;
    Engine::Ref<Engine::Transform> _attachmentAnchor;
    Engine::Ref<PlayerAttachmentsManager> _attachmentsManager;
    float _mostHealth = 0;
    float _shield = 0;
    float _shieldBonus = 0;
    Engine::Signal<float, float> _shieldChanged;
};

}  // namespace Entities::Level
