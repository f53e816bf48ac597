/*
 * Creates the hero's attachments, switches them on and off, and removes them. The manager makes
 * one controller object for each attachment, and the controller creates the real attachment from
 * the definition's prefab. Two conditions decide whether it acts: its own desired flag and the
 * manager's flag for battles. A change of either leads to Update, which compares both. The manager
 * needs Initialize before AddAttachment, because the player is passed on to each new attachment.
 */
#include "game/level/fight/units/PlayerAttachments.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

// Each early return comes before any field is set, so a refused call leaves the controller as it
// was. Without initialization, enabling and disabling have no effect.
void PlayerAttachmentController::Initialize(PlayerAttachmentDefinition* definition, PlayerController& player, Engine::Transform* anchor) {
    if (_isInitialized) {
        return Debug::LogWarning("[PlayerAttachmentController] Already initialized with " + _definition->Name(), this);
    }
    if (!definition) return Debug::LogError("[PlayerAttachmentController] Cannot initialize with null definition", this);
    if (!definition->AttachmentPrefab()) {
        return Debug::LogError(fmt::format("[PlayerAttachmentController] Definition {} has no attachment prefab", definition->Name()), this);
    }
    _definition = definition;
    _attachment = &Engine::Instantiate(*definition->AttachmentPrefab(), anchor ? &anchor->GetObject() : &GetObject());
    if (AttachmentConfig* config = definition->Config()) {
        // The config belongs to the definition and can outlive this attachment, so the runtime hit
        // modifiers are set back to the base ones before use.
        if (auto* weapon = Engine::As<WeaponConfig>(config)) weapon->SetRuntimeHitModifiers(weapon->BaseHitModifiers());
        config->ApplyAttributes(definition->AttributeSet().Attributes(), 1);
        _attachment->Initialize(config, &player, nullptr);
        _attachment->Preload();
    }
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddReceiver(*_attachment);
    _isInitialized = true;
}

void PlayerAttachmentController::Terminate() {
    // Clears the flag first, so a second call returns here. That happens regularly, because
    // OnDestroy calls Terminate again after RemoveAttachment has done so.
    if (!std::exchange(_isInitialized, false)) return;
    if (std::exchange(_isEnabled, false) && _attachment) _attachment->DisableBehaviour();
    // The attachment may have been destroyed already; then only the references are cleared.
    // Otherwise it stops receiving modifiers before it is terminated and destroyed.
    if (AAttachmentController* attachment = _attachment.Get()) {
        if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->RemoveReceiver(*attachment);
        attachment->Terminate();
        Engine::Destroy(&attachment->GetObject());
    }
    _attachment = nullptr;
    _definition = nullptr;
}

void PlayerAttachmentController::EnableBehaviour() {
    // The order of the conditions matters: before initialization the exchange isn't reached, so
    // the flag stays false. Afterwards a repeated call finds it true and doesn't enable the
    // attachment twice.
    if (!_isInitialized || std::exchange(_isEnabled, true)) return;
    _attachment->EnableBehaviour();
}

void PlayerAttachmentController::DisableBehaviour() {
    if (!_isInitialized || !std::exchange(_isEnabled, false)) return;
    _attachment->DisableBehaviour();
}

void PlayerAttachmentController::SetDesiredEnabled(bool enabled) {
    if (std::exchange(_desiredEnabled, enabled) != enabled) _desiredEnabledChanged.Dispatch(enabled);
}

void PlayerAttachmentsManager::Initialize(PlayerController& player) {
    _playerController = &player;
    LevelStateController* states = CurrentLevel::States();
    // Without a state controller no battle is reported, and behaviours stay off until
    // EnableAllBehaviours is called.
    if (states) states->OnCurrentStateChangedSignal().AddListener({this, &PlayerAttachmentsManager::OnLevelStateChanged});
}

void PlayerAttachmentsManager::Terminate() {
    RemoveAllAttachments();
    _playerController = nullptr;
}

void PlayerAttachmentsManager::OnLevelStateChanged(ALevelState* state) {
    // A null or undefined state keeps the current setting, while any other state except Battle
    // switches the behaviours off.
    if (!state || state->StateType() == LevelStateType::Undefined) return;
    SetBehavioursEnabled(state->StateType() == LevelStateType::Battle);
}

PlayerAttachmentController* PlayerAttachmentsManager::AddAttachment(PlayerAttachmentDefinition* definition, Engine::Transform* anchor,
                                                                    bool startEnabled) {
    if (!definition) {
        Debug::LogError("[PlayerAttachmentsManager] Cannot add null attachment definition", this);
        return nullptr;
    }
    // With a limit of 2, the third call is refused, because the size is already 2. A limit below 1
    // skips the check.
    if (_maxAttachments >= 1 && static_cast<int>(_attachments.size()) >= _maxAttachments) {
        Debug::LogWarning(fmt::format("[PlayerAttachmentsManager] Max attachments ({}) reached. Cannot add {}", _maxAttachments, definition->Name()),
                          this);
        return nullptr;
    }
    if (!anchor) anchor = _defaultAttachmentAnchor ? _defaultAttachmentAnchor.Get() : &GetTransform();
    auto& object = Engine::StageObject::Create("PlayerAttachment_" + definition->Name(), &anchor->GetObject());
    auto& attachment = object.AddComponent<PlayerAttachmentController>();
    attachment.Initialize(definition, *_playerController, anchor);
    // The listener holds a plain reference to the controller, so RemoveAttachment removes it
    // before destroying the object.
    attachment.DesiredEnabledChanged().AddListener({&attachment, [this, &attachment](bool) { Update(attachment); }});
    _attachments.emplace_back(&attachment);
    attachment.SetDesiredEnabled(startEnabled);
    _attachmentAdded.Dispatch(attachment);
    return &attachment;
}

bool PlayerAttachmentsManager::RemoveAttachment(PlayerAttachmentController* attachment) {
    // Returns false for null and for an attachment that isn't in this list. The entry leaves the
    // list first, so listeners to the removal signal no longer find it there.
    if (!attachment || std::erase(_attachments, attachment) == 0) return false;
    attachment->DesiredEnabledChanged().RemoveAllListeners();
    attachment->Terminate();
    Engine::Destroy(&attachment->GetObject());
    _attachmentRemoved.Dispatch(*attachment);
    return true;
}

void PlayerAttachmentsManager::RemoveAllAttachments() {
    while (!_attachments.empty()) {
        // Removes from the back. RemoveAttachment refuses a reference that has become null, so
        // that entry is popped here; otherwise the loop would not end.
        if (!RemoveAttachment(_attachments.back().Get())) _attachments.pop_back();
    }
}

PlayerAttachmentController* PlayerAttachmentsManager::GetAttachment(const PlayerAttachmentDefinition& definition) const {
    for (const auto& attachment : _attachments) {
        if (attachment && attachment->Definition() == &definition) return attachment.Get();
    }
    return nullptr;
}

bool PlayerAttachmentsManager::SetAttachmentDesiredEnabled(const PlayerAttachmentDefinition& definition, bool enabled) {
    PlayerAttachmentController* attachment = GetAttachment(definition);
    if (attachment) attachment->SetDesiredEnabled(enabled);
    // Tells whether an attachment was found, not whether its setting changed.
    return attachment;
}

void PlayerAttachmentsManager::SetAttachmentsDesiredEnabled(Engine::FunctionRef<bool(PlayerAttachmentController&)> filter, bool enabled) {
    // Loops over a copy, because the filter or a listener may add or remove attachments, which
    // would invalidate iterators of the member. The null check skips those destroyed in the
    // meantime.
    for (const auto& attachment : std::vector(_attachments)) {
        if (attachment && filter(*attachment)) attachment->SetDesiredEnabled(enabled);
    }
}

// Enables the attachment if it is switched on and a battle is running, otherwise disables it.
void PlayerAttachmentsManager::Update(PlayerAttachmentController& attachment) const {
    if (attachment.DesiredEnabled() && _behavioursEnabled) attachment.EnableBehaviour();
    else attachment.DisableBehaviour();
}

void PlayerAttachmentsManager::SetBehavioursEnabled(bool enabled) {
    // Must be set before the loop, because Update reads it.
    _behavioursEnabled = enabled;
    for (const auto& attachment : std::vector(_attachments)) {
        if (attachment) Update(*attachment);
    }
}

void PlayerAttachmentDefinition::Describe(Engine::TypeBuilder<PlayerAttachmentDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&PlayerAttachmentDefinition::_attachmentPrefab, &PlayerAttachmentDefinition::_config, &PlayerAttachmentDefinition::_attributeSet>();
}
static const Engine::Described<PlayerAttachmentDefinitionsTranslator> described;

void PlayerAttachmentsManager::Describe(Engine::TypeBuilder<PlayerAttachmentsManager>& type) {
    // Lists just the two settings; the other fields are state that builds up while the level runs.
    type.Fields<&PlayerAttachmentsManager::_defaultAttachmentAnchor, &PlayerAttachmentsManager::_maxAttachments>();
}

}  // namespace Entities::Level
