#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/attachments/AAttachmentController.h"

namespace Entities::Level {

class ALevelState;
class PlayerAttachmentController;
class PlayerController;

// A weapon or helper that the hero carries himself.
class PlayerAttachmentDefinition : public Orvo::Saving::SavedDefinition, public Orvo::Attributes::IAttributeSetHolder {
public:
    static void Describe(Engine::TypeBuilder<PlayerAttachmentDefinition>& type);

    AAttachmentController* AttachmentPrefab() const { return _attachmentPrefab.Get(); }
    AttachmentConfig* Config() const { return _config.get(); }
    const Orvo::Attributes::AttributeSet& AttributeSet() const { return _attributeSet; }
    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _attributeSet; }
    using IAttributeSetHolder::TryGetAttributeValue;
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& definition, std::optional<int> level = {}) const override {
        return _attributeSet.TryGetAttributeValue(definition, level.value_or(1));
    }

private:
    Engine::Ref<AAttachmentController> _attachmentPrefab;
    std::shared_ptr<AttachmentConfig> _config;
    Orvo::Attributes::AttributeSet _attributeSet;
};
class PlayerAttachmentDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<PlayerAttachmentDefinition, PlayerAttachmentDefinitionsTranslator> {};

// One of them at work. It acts while its owner wants it and there is a battle.
class PlayerAttachmentController : public Engine::Component {
public:
    void Initialize(PlayerAttachmentDefinition* definition, PlayerController& player, Engine::Transform* anchor);
    void Terminate();
    void EnableBehaviour();
    void DisableBehaviour();
    void SetDesiredEnabled(bool enabled);

    PlayerAttachmentDefinition* Definition() const { return _definition.Get(); }
    AAttachmentController* AttachmentInstance() const { return _attachment.Get(); }
    bool IsInitialized() const { return _isInitialized; }
    bool IsEnabled() const { return _isEnabled; }
    bool DesiredEnabled() const { return _desiredEnabled; }
    Engine::Signal<bool>& DesiredEnabledChanged() { return _desiredEnabledChanged; }

protected:
    void OnDestroy() override { Terminate(); }

private:
    Engine::Ref<PlayerAttachmentDefinition> _definition;
    Engine::Ref<AAttachmentController> _attachment;
    bool _isInitialized = false;
    bool _isEnabled = false;
    bool _desiredEnabled = true;
    Engine::Signal<bool> _desiredEnabledChanged;
};

// All that the hero carries, switched on with the battle and off with its end.
class PlayerAttachmentsManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlayerAttachmentsManager>& type);

    void Initialize(PlayerController& player);
    void Terminate();
    // None when there is no definition, or no room.
    PlayerAttachmentController* AddAttachment(PlayerAttachmentDefinition* definition, Engine::Transform* anchor, bool startEnabled);
    bool RemoveAttachment(PlayerAttachmentController* attachment);
    // Those by definition mean the first that has it.
    bool RemoveAttachment(const PlayerAttachmentDefinition& definition) { return RemoveAttachment(GetAttachment(definition)); }
    void RemoveAllAttachments();
    PlayerAttachmentController* GetAttachment(const PlayerAttachmentDefinition& definition) const;
    bool HasAttachment(const PlayerAttachmentDefinition& definition) const { return GetAttachment(definition) != nullptr; }
    bool SetAttachmentDesiredEnabled(const PlayerAttachmentDefinition& definition, bool enabled);
    // All that the filter accepts.
    void SetAttachmentsDesiredEnabled(Engine::FunctionRef<bool(PlayerAttachmentController&)> filter, bool enabled);
    void SetAllAttachmentsDesiredEnabled(bool enabled) {
        SetAttachmentsDesiredEnabled([](PlayerAttachmentController&) { return true; }, enabled);
    }
    void EnableAllBehaviours();
    void DisableAllBehaviours();

    const std::vector<Engine::Ref<PlayerAttachmentController>>& Attachments() const { return _attachments; }
    bool BehavioursEnabled() const { return _behavioursEnabled; }
    Engine::Signal<PlayerAttachmentController&>& AttachmentAdded() { return _attachmentAdded; }
    Engine::Signal<PlayerAttachmentController&>& AttachmentRemoved() { return _attachmentRemoved; }

protected:
    void OnDestroy() override { Terminate(); }

private:
    void OnLevelStateChanged(ALevelState* state);
    void Update(PlayerAttachmentController& attachment) const;

    Engine::Ref<Engine::Transform> _defaultAttachmentAnchor;
    int _maxAttachments = 0;  // no limit
    std::vector<Engine::Ref<PlayerAttachmentController>> _attachments;
    Engine::Ref<PlayerController> _playerController;
    bool _behavioursEnabled = false;
    Engine::Signal<PlayerAttachmentController&> _attachmentAdded;
    Engine::Signal<PlayerAttachmentController&> _attachmentRemoved;
};

}  // namespace Entities::Level
