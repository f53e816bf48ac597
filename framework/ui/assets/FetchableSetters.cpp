/*
 * Loads an asset into a slot and applies it to a target: a sprite, a material or an instance of a
 * template. Load hands the reference to _slot, which reports back through OnAssetLoading,
 * ShowAsset or OnAssetFailed, and ShowAsset passes the asset to the Apply of the subclass. Each of
 * these steps ends in UpdateLoadedState, which keeps the toggle and the followers up to date. The
 * subclasses start loading in OnShow, and hiding the view releases the slot unless it is told to
 * keep the asset.
 */
#include "framework/ui/assets/FetchableSetters.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"

namespace Orvo::FetchableAssets {

using Engine::As;

void AFetchableSetter::Load(const Engine::AnyAssetReference& reference) {
    reference.HasValidKey() ? _slot.Load(reference) : _slot.Release();
    UpdateLoadedState();
}

void AFetchableSetter::Release() {
    _slot.Release();
    UpdateLoadedState();
}

void AFetchableSetter::OnEnable() {
    // Comes before the base class, so that the slot is already open if the view is shown from
    // there and OnShow loads an asset.
    _slot.Open();
    AViewBehaviour::OnEnable();
}

void AFetchableSetter::OnHide() {
    AViewBehaviour::OnHide();
    if (!_keepLoadedOnHide) Release();
}

void AFetchableSetter::OnDestroy() {
    AViewBehaviour::OnDestroy();
    // Releases the slot directly instead of through Release(), so that this step doesn't switch
    // the toggle or notify followers during destruction.
    _slot.Release();
}

void AFetchableSetter::ShowAsset(Engine::Object* asset) {
    // Applies the asset first, so that followers of the signal already find it on its target.
    Apply(asset);
    UpdateLoadedState();
}

void AFetchableSetter::OnAssetFailed(const std::string& reason) {
    Debug::LogError(fmt::format("[{}] Failed to load '{}' ({}) {}", Engine::ShortName(typeid(*this)), _slot.Key(), GetObject().Path(), reason), this);
    UpdateLoadedState();
}

void AFetchableSetter::UpdateLoadedState() {
    if (_loadedToggleable) _loadedToggleable->SetState(_slot.IsShown());
    // The new state is stored before the dispatch, so a follower that triggers another update
    // doesn't cause a second notification of the same change. Because _lastNotifiedLoaded starts
    // as true, the first notification comes when the slot is found not done.
    if (std::exchange(_lastNotifiedLoaded, IsLoaded()) != IsLoaded()) _loadedStateChanged.Dispatch(*this);
}

void FetchableSpriteSetter::OnCreate() {
    _visibility.SetTargets(_targetImage.Get(), _targetSpriteRenderer.Get());
    AFetchableSetter::OnCreate();
}

void FetchableSpriteSetter::OnShow() {
    AFetchableSetter::OnShow();
    // A slot that isn't empty holds a sprite that was requested earlier or kept while hidden, and
    // the default must not replace it.
    if (_slot.IsEmpty()) Load(_defaultSpriteReference);
}

void FetchableSpriteSetter::OnAssetLoading() {
    AFetchableSetter::OnAssetLoading();
    _visibility.BeginFadeOut();
}

void FetchableSpriteSetter::Apply(Engine::Object* asset) {
    auto* sprite = As<Engine::Sprite>(asset);
    sprite ? _visibility.Show(*sprite) : _visibility.Hide();
}

void FetchableMaterialSetter::OnShow() {
    AFetchableSetter::OnShow();
    // Load releases the slot if the reference is empty. Without this check, a setter without a
    // default would drop a material that was set before the view was shown.
    if (_defaultMaterialReference.HasValidKey()) Load(_defaultMaterialReference);
}

void FetchableMaterialSetter::Apply(Engine::Object* asset) {
    auto* material = As<Engine::Material>(asset);
    // Both targets are optional. A null material is passed on as well, which takes the previous
    // one off the target.
    if (_targetRenderer) _targetRenderer->SetMaterial(material);
    if (_targetGraphic) _targetGraphic->SetMaterial(material);
}

void FetchablePrefabSetter::SetPrefabReference(const Engine::AssetReference<Engine::StageObject>& reference) {
    _prefabReference = reference;
    // While the view is hidden, the reference is only remembered, and OnShow loads it later.
    if (IsVisible()) Load(_prefabReference);
}

void FetchablePrefabSetter::OnShow() {
    AFetchableSetter::OnShow();
    Load(_prefabReference.Key().empty() ? _defaultPrefabReference : _prefabReference);
}

void FetchablePrefabSetter::OnAssetLoading() {
    // Removes the old instance as soon as loading begins, before the base class updates the toggle
    // and the followers.
    Apply(nullptr);
    AFetchableSetter::OnAssetLoading();
}

void FetchablePrefabSetter::Apply(Engine::Object* asset) {
    // The old instance goes in every case, so a null asset just clears the view.
    Engine::Destroy(_currentInstance.Get());
    auto* original = As<Engine::StageObject>(asset);
    _currentInstance = nullptr;
    if (!original) return;
    Engine::StageObject* parent = _parent ? &_parent->GetObject() : &GetObject();
    const Engine::Transform& pose = original->GetTransform();
    _currentInstance = _instantiateInWorldSpace ? &Engine::Instantiate(*original, pose.LocalPosition(), pose.LocalRotation(), parent)
                                                : &Engine::Instantiate(*original, parent);
}

void AFetchableSetter::Describe(Engine::TypeBuilder<AFetchableSetter>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&AFetchableSetter::_loadedToggleable, &AFetchableSetter::_keepLoadedOnHide>();
}
void FetchableSpriteSetter::Describe(Engine::TypeBuilder<FetchableSpriteSetter>& type) {
    type.Base<AFetchableSetter>();
    type.Fields<&FetchableSpriteSetter::_targetImage, &FetchableSpriteSetter::_targetSpriteRenderer, &FetchableSpriteSetter::_defaultSpriteReference,
                &FetchableSpriteSetter::_visibility>();
}
void FetchableMaterialSetter::Describe(Engine::TypeBuilder<FetchableMaterialSetter>& type) {
    type.Base<AFetchableSetter>();
    type.Fields<&FetchableMaterialSetter::_targetRenderer, &FetchableMaterialSetter::_targetGraphic,
                &FetchableMaterialSetter::_defaultMaterialReference>();
}
void FetchablePrefabSetter::Describe(Engine::TypeBuilder<FetchablePrefabSetter>& type) {
    type.Base<AFetchableSetter>();
    // Data stored under the name prefabReference belongs to the default. The field
    // _prefabReference isn't described and gets its value from SetPrefabReference.
    type.Field<&FetchablePrefabSetter::_defaultPrefabReference>().FormerName("prefabReference");
    type.Fields<&FetchablePrefabSetter::_parent, &FetchablePrefabSetter::_instantiateInWorldSpace>();
}

}  // namespace Orvo::FetchableAssets
