/*
 * Connects the hero's model with its weapon, the player's health and the feedback for collected
 * orbs. The model binds itself to the controller, while the weapon comes from a tower in the cell
 * or from a parent; either can arrive first, so both paths end in ConnectWeaponWithModel.
 * Animation keys of the weapon then drive the animator, at speeds fitted to the weapon's timing,
 * and reloads are passed on through the model's signal. A separate component flashes and punches
 * the model on each collection, within minimum intervals, and undoes both when disabled.
 */
#include "game/level/fight/hero/HeroUnit.h"

#include "engine/Time.h"
#include "engine/draw/Mesh.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/attachments/ShellCasingEjector.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/towers/grid/CellController.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/level/fight/units/IEquippedSkins.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void HeroUnit::OnCreate() {
    // The model looks for its controller, so a model that is created later under the same
    // controller replaces the previous one without further calls.
    if (auto* controller = GetObject().GetComponentInParent<HeroUnitController>(true)) controller->BindHeroUnit(*this);
}

void HeroUnitController::OnEnable() {
    ApplySkin();
    SubscribeToWeapon();
    // The tower in the cell can change at any time. The weapon has its own subscriptions, so that
    // SubscribeToWeapon can replace them without ending this one.
    if (_cell) _whileEnabled.Listen(_cell->SignalOccupiedTowerChanged(), {this, &HeroUnitController::SubscribeToWeapon});
    CurrentLevel::WhenSceneReady().Then({this, &HeroUnitController::OnSceneReady});
}

void HeroUnitController::OnDisable() {
    _whileEnabled.End();
    _weapon.End();
    // OnSceneReady does nothing while a player is set, so this must be cleared for the next
    // enabling to subscribe again.
    _player = nullptr;
}

void HeroUnitController::ApplySkin() {
    auto* skins = AGame::Service<IEquippedSkins>();
    if (!skins) return;
    // Moves the muzzle from the old model to this object, because the old model may be destroyed.
    if (_towerShootOrigin) _towerShootOrigin->GetObject().SetParent(&GetObject(), false);
    _visualSwitcherBundle.ApplyPresets(skins->HeroVisuals());
}

void HeroUnitController::SubscribeToWeapon() {
    _weapon.End();
    TowerController* tower = _cell ? _cell->OccupiedTower() : nullptr;
    // An empty cell leads to the search in the parents too.
    _attachment = tower ? tower->Attachment() : GetObject().GetComponentInParent<AAttachmentController>(true);
    if (_attachment) {
        _weapon.Listen(_attachment->AnimationSignal(), {this, &HeroUnitController::OnWeaponAnimation});
        ConnectWeaponWithModel();
    } else if (!_cell) {  // a weapon may be placed in the cell later
        Debug::LogWarning("[HeroUnitController] No AAttachmentController in parents, shoot and reload animations will not play.", this);
    }
}

void HeroUnitController::ConnectWeaponWithModel() {
    auto* weapon = Engine::As<RangedWeaponController>(_attachment.Get());
    if (!weapon || !_heroUnit) return;
    // Without a shoot origin of its own, the controller gives the weapon the muzzle of the model.
    // Otherwise BindHeroUnit moves that origin to the muzzle.
    if (!_towerShootOrigin) weapon->SetMuzzleOfModel(_heroUnit->ShootOrigin());
    if (auto* ejector = _heroUnit->GetObject().GetComponentInChildren<ShellCasingEjector>(true)) weapon->SetShellCasingEjector(ejector);
}

void HeroUnitController::OnSceneReady(Engine::Ref<LevelScene> scene) {
    // The callback isn't part of the subscriptions that OnDisable ends, so it can arrive while
    // disabled. Disabling and enabling before the scene is ready leads to two callbacks, and the
    // check for the player keeps the second from subscribing twice.
    if (!IsActiveAndEnabled() || !scene || _player) return;
    _player = scene->Get<PlayerController>();
    if (!_player) return;
    // Health changes count as well as death, so "isDead" is also cleared when the player is alive
    // again.
    _whileEnabled.Listen(_player->HealthChangedSignal(), {this, &HeroUnitController::ShowWhetherPlayerIsAlive});
    _whileEnabled.Listen(_player->DiedSignal(), {this, &HeroUnitController::ShowWhetherPlayerIsAlive});
}

void HeroUnitController::BindHeroUnit(Level::HeroUnit& hero) {
    _heroUnit = &hero;
    if (_towerShootOrigin && hero.ShootOrigin()) {
        _towerShootOrigin->GetObject().SetParent(&hero.ShootOrigin()->GetObject(), false);
        // Position 0 and the identity rotation put the origin exactly on the muzzle of the model.
        _towerShootOrigin->SetLocalPosition({0, 0, 0});
        _towerShootOrigin->SetLocalRotation({1, 0, 0, 0});
    }
    if (hero.Animator()) hero.Animator()->Rebind();
    MeasureClips();
    ConnectWeaponWithModel();
}

void HeroUnitController::MeasureClips() {
    // A length of 0 means that the clip wasn't found. It must be reset for each model, or lengths
    // of the previous model would remain.
    _shootLength = _reloadLength = 0;
    Engine::Animator* animator = _heroUnit->Animator();
    if (!animator || !animator->Controller()) return;
    std::string names;
    for (const auto& clip : animator->Controller()->Clips()) {
        if (!names.empty()) names += ", ";
        names += clip ? clip->Name() : "null";
        if (!clip) continue;
        // The check for 0 makes the first clip with a matching name count.
        if (_shootLength == 0 && Orvo::Core::StringExtensions::EqualsIgnoreCase(clip->Name(), _shootClipName)) _shootLength = clip->Length();
        else if (_reloadLength == 0 && Orvo::Core::StringExtensions::EqualsIgnoreCase(clip->Name(), _reloadClipName)) _reloadLength = clip->Length();
    }
    if (_shootLength > 0 && _reloadLength > 0) return;
    Debug::LogWarning(fmt::format("[HeroUnitController] Clip '{}' not found on {}, its animation will play at speed 1. Available clips: {}",
                                  _shootLength == 0 ? _shootClipName : _reloadClipName, animator->Controller()->Name(), names),
                      this);
}

float HeroUnitController::GetSpeedMultiplier(float clipLength, float targetDuration, const Engine::Vector2& range) {
    // A clip of 0.5 seconds that must last 0.25 plays at speed 2, or at 1.5 if the range ends
    // there. An unknown length or duration gives 1, whatever the range. The inner maximum is
    // needed because std::clamp is undefined if the upper limit is below the lower one.
    return clipLength <= 0 || targetDuration <= 0 ? 1 : std::clamp(clipLength / targetDuration, range.x, std::max(range.x, range.y));
}

void HeroUnitController::OnWeaponAnimation(const std::string& key) {
    Engine::Animator* animator = _heroUnit ? _heroUnit->Animator() : nullptr;
    if (!animator) return;
    if (key == "Shoot") {
        auto* weapon = Engine::As<IWeaponWithShootCadence>(_attachment.Get());
        float interval = weapon ? weapon->GetShootInterval() : 0;
        // The fill is the part of the interval that the animation may take: an interval of 0.4
        // seconds and a fill of 0.5 leave 0.2 for the clip. The speed is set before the trigger,
        // so the animation starts with it.
        animator->SetFloat("shootSpeed", GetSpeedMultiplier(_shootLength, interval * _shootAnimationFill, _shootSpeedRange));
        animator->SetTrigger("shoot");
    } else if (key == "ReloadStart") {
        auto* weapon = Engine::As<IWeaponWithMagazine>(_attachment.Get());
        // A weapon without a magazine gives a duration of 0, and so speed 1.
        animator->SetFloat("reloadSpeed", GetSpeedMultiplier(_reloadLength, weapon ? weapon->GetReloadTime() : 0, _reloadSpeedRange));
        SetReloading(true);
        Orvo::Core::Announce("The hero reloads", GameplayEvents::HeroReloadStartedEvent());
    } else if (key == "ReloadEnd") {
        SetReloading(false);
    }
}

// Needs a model with an animator, which OnWeaponAnimation checks first.
void HeroUnitController::SetReloading(bool isReloading) {
    _heroUnit->Animator()->SetBool("isReloading", isReloading);
    // GunSocketFollower listens to this to attach the gun to the hand and release it.
    _heroUnit->ReloadingSignal.Dispatch(isReloading);
}

void HeroUnitController::ShowWhetherPlayerIsAlive() {
    // The player isn't checked, because this is only subscribed once there is one, and OnDisable
    // ends the subscriptions before it clears the player.
    if (_heroUnit && _heroUnit->Animator()) _heroUnit->Animator()->SetBool("isDead", !_player->IsAlive());
}

void HeroUnitXpCollectFeedback::OnEnable() { _whileEnabled.WhenService<XpOrbsController>({this, &HeroUnitXpCollectFeedback::OnOrbsController}); }

void HeroUnitXpCollectFeedback::OnOrbsController(XpOrbsController& orbs) {
    _whileEnabled.Listen(orbs.OrbCollectedSignal(), {this, &HeroUnitXpCollectFeedback::PlayFeedback});
    _whileEnabled.Listen(orbs.PickupCollectedSignal(), {this, &HeroUnitXpCollectFeedback::PlayFeedback});
}

void HeroUnitXpCollectFeedback::OnDisable() {
    _whileEnabled.End();
    // The animations must end before the values are reset, or they would overwrite them in a later
    // frame. Either can be cut off halfway, so colour and scale are both restored.
    if (_flash) _flash->Kill();
    if (_punch) _punch->Kill();
    SetFlash(0);
    if (_model) _model->GetTransform().SetLocalScale(_baseScale);
}

// Keeps the model that it found, and searches again only once the reference is null. The scale is
// recorded here, before the first punch changes it, and the renderers are collected again because
// they belong to the model.
bool HeroUnitXpCollectFeedback::FindModel() {
    if (_model) return true;
    auto* controller = GetComponent<HeroUnitController>();
    _model = controller ? controller->HeroUnit() : GetObject().GetComponentInChildren<HeroUnit>(true);
    if (!_model) return false;
    _baseScale = _model->GetTransform().LocalScale();
    _renderers.clear();
    _model->GetObject().ForEachInChildren<Engine::MeshRenderer>(true, [this](Engine::MeshRenderer& renderer) {
        // Leaves out renderers whose material has no "_Damage" value to flash with. Those without
        // a material stay in the list.
        if (!renderer.GetMaterial() || renderer.GetMaterial()->Has("_Damage")) _renderers.emplace_back(&renderer);
    });
    return true;
}

// Also records the time when it returns true, so callers must test it last; otherwise an effect
// that isn't played would use up the interval. With 0.1 seconds, collections at 1.00, 1.05 and
// 1.12 play the first and the third.
bool HeroUnitXpCollectFeedback::IsDue(double& lastTime, float minInterval) {
    if (Engine::Time::Now() - lastTime < minInterval) return false;
    lastTime = Engine::Time::Now();
    return true;
}

void HeroUnitXpCollectFeedback::PlayFeedback() {
    bool hasModel = FindModel();
    if (!_renderers.empty() && IsDue(_lastFlash, _flashMinInterval)) {
        // Ends the previous flash, because two at once would write different values to the same
        // renderers.
        if (_flash) _flash->Kill();
        _flash = &Engine::Animate(_flashStrength, 0, _flashDuration, [this](float value) { SetFlash(value); })
                      .SetEase(_flashEase)
                      .SetUnscaled()
                      .SetTarget(this);
    }
    if (hasModel && _useScalePunch && glm::length(_scalePunch) > 1e-5f && IsDue(_lastPunch, _punchMinInterval)) {
        if (_punch) _punch->Kill();
        // A punch that was cut off can leave the model at a scale in between. Without this, quick
        // collections would start from there and the size would drift.
        _model->GetTransform().SetLocalScale(_baseScale);
        _punch = &Engine::PunchScale(_model->GetTransform(), _scalePunch, _scalePunchDuration, 1, 0.5f).SetUnscaled();
    }
    if (_collectSound && IsDue(_lastSound, _soundMinInterval)) Orvo::Audio::ISoundManager::Play(_collectSound.Get(), _collectSoundVolume);
}

void HeroUnitXpCollectFeedback::SetFlash(float value) {
    static const Engine::Property damage = "_Damage", color = "_DamageColor";
    for (const auto& renderer : _renderers) {
        // Renderers can disappear while the list still holds them.
        if (!renderer) continue;
        renderer->OwnValues.SetColor(color, _flashColor);
        renderer->OwnValues.SetFloat(damage, value);
    }
}

void HeroUnit::Describe(Engine::TypeBuilder<HeroUnit>& type) { type.Fields<&HeroUnit::_shootOrigin, &HeroUnit::_animator>(); }

void HeroUnitController::Describe(Engine::TypeBuilder<HeroUnitController>& type) {
    using Self = HeroUnitController;
    type.Fields<&Self::_visualSwitcherBundle, &Self::_towerShootOrigin, &Self::_cell, &Self::_shootClipName, &Self::_reloadClipName,
                &Self::_shootSpeedRange, &Self::_reloadSpeedRange>();
    // The lower limit keeps the duration above 0, where GetSpeedMultiplier would fall back to
    // speed 1. At 1 the animation fills the whole interval between shots.
    type.Field<&Self::_shootAnimationFill>().Between(0.1, 1);
}

void HeroUnitXpCollectFeedback::Describe(Engine::TypeBuilder<HeroUnitXpCollectFeedback>& type) {
    using Self = HeroUnitXpCollectFeedback;
    type.Field<&Self::_flashStrength>().Between(0, 1);
    type.Fields<&Self::_flashColor, &Self::_flashDuration, &Self::_flashEase, &Self::_flashMinInterval, &Self::_useScalePunch, &Self::_scalePunch,
                &Self::_scalePunchDuration, &Self::_punchMinInterval, &Self::_collectSound, &Self::_collectSoundVolume, &Self::_soundMinInterval>();
}

}  // namespace Entities::Level
