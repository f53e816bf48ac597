#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/attachments/AAttachmentController.h"

namespace Entities::Level {

// A weapon or another attachment that the hero carries.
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
    Engine::Ref<AAttachmentController> _attachmentPrefab;  // template of the attachment
    std::shared_ptr<AttachmentConfig> _config;             // settings of the attachment
    Orvo::Attributes::AttributeSet _attributeSet;          // stats of the attachment
};
class PlayerAttachmentDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<PlayerAttachmentDefinition, PlayerAttachmentDefinitionsTranslator> {};

// An attachment of the hero in a level. It acts during battles while it is switched on.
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

// All attachments of the hero. Enables them when a battle starts and disables them when it ends.
class PlayerAttachmentsManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlayerAttachmentsManager>& type);

    void Initialize(PlayerController& player);
    void Terminate();
    // Gives the hero an attachment. If definition is null or the hero has the maximum number of attachments, logs an error or a warning and returns
    // null.
    PlayerAttachmentController* AddAttachment(PlayerAttachmentDefinition* definition, Engine::Transform* anchor, bool startEnabled);
    bool RemoveAttachment(PlayerAttachmentController* attachment);
    // Removes one attachment with this definition. If the hero has several, removes the one that was added first.
    bool RemoveAttachment(const PlayerAttachmentDefinition& definition) { return RemoveAttachment(GetAttachment(definition)); }
    void RemoveAllAttachments();
    PlayerAttachmentController* GetAttachment(const PlayerAttachmentDefinition& definition) const;
    bool HasAttachment(const PlayerAttachmentDefinition& definition) const { return GetAttachment(definition) != nullptr; }
    bool SetAttachmentDesiredEnabled(const PlayerAttachmentDefinition& definition, bool enabled);
    // Switches all attachments on or off that the filter accepts.
    void SetAttachmentsDesiredEnabled(Engine::FunctionRef<bool(PlayerAttachmentController&)> filter, bool enabled);
    void SetAllAttachmentsDesiredEnabled(bool enabled) {
        SetAttachmentsDesiredEnabled([](PlayerAttachmentController&) { return true; }, enabled);
    }
    void EnableAllBehaviours() { SetBehavioursEnabled(true); }
    void DisableAllBehaviours() { SetBehavioursEnabled(false); }

    const std::vector<Engine::Ref<PlayerAttachmentController>>& Attachments() const { return _attachments; }
    bool BehavioursEnabled() const { return _behavioursEnabled; }
    Engine::Signal<PlayerAttachmentController&>& AttachmentAdded() { return _attachmentAdded; }
    Engine::Signal<PlayerAttachmentController&>& AttachmentRemoved() { return _attachmentRemoved; }

protected:
    void OnDestroy() override { Terminate(); }

private:
    void OnLevelStateChanged(ALevelState* state);
    void SetBehavioursEnabled(bool enabled);
    void Update(PlayerAttachmentController& attachment) const;

    Engine::Ref<Engine::Transform> _defaultAttachmentAnchor;  // parent of attachments without an anchor; if null, this object is the parent
    int _maxAttachments = 0;                                  // greatest number of attachments; 0 means no limit
    std::vector<Engine::Ref<PlayerAttachmentController>> _attachments;
    Engine::Ref<PlayerController> _playerController;
    bool _behavioursEnabled = false;
    Engine::Signal<PlayerAttachmentController&> _attachmentAdded;
    Engine::Signal<PlayerAttachmentController&> _attachmentRemoved;
};

}  // namespace Entities::Level
