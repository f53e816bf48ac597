/*
 * Connects an AssetSlot to other components of the same object. Setters pass a reference to the
 * slot, which loads it once OnEnable has opened it and then calls ShowAsset or OnAssetFailed. A
 * null asset in ShowAsset means that nothing is to be shown. The old content must be gone when
 * ShowAsset returns, because the slot then drops its handle. FetchableReleaseUtils serves callers
 * that only have the object and adds the behaviour on demand.
 */
#include "framework/core/assets/ReleaseBehaviours.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Names.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/core/scene/TransformExtensions.h"
#include "framework/core/text/Debug.h"

namespace Orvo::FetchableAssets {

using Engine::AssetReference;
using Engine::StageObject;

void AAssetReferenceReleaseBehaviour::OnAssetFailed(const std::string& reason) {
    // typeid(*this) names the derived class. The key can still be read here, because the slot
    // clears it only after this call.
    Debug::LogError(fmt::format("[{}] Failed to load '{}' ({}) {}", Engine::ShortName(typeid(*this)), _slot.Key(), GetObject().Path(), reason), this);
}

MissingSpriteVisibilityController& SpriteReferenceReleaseBehaviour::Visibility() {
    // The components are looked up just once, so one that is added later isn't found.
    if (!std::exchange(_hasTargets, true)) _visibility.SetTargets(GetComponent<Engine::Image>(), GetComponent<Engine::SpriteRenderer>());
    return _visibility;
}

void SpriteReferenceReleaseBehaviour::SetAssetReference(const AssetReference<Engine::Sprite>& reference) {
    if (!_slot.IsOpen()) Visibility().Hide();  // otherwise, the old sprite would be visible when the object is activated
    _slot.Load(reference);
}

void SpriteReferenceReleaseBehaviour::ShowAsset(Engine::Object* asset) {
    auto* sprite = Engine::As<Engine::Sprite>(asset);
    sprite ? Visibility().Show(*sprite) : Visibility().Hide();
}

void SpriteReferenceReleaseBehaviour::SetSprite(Engine::Sprite* sprite) {
    // A failed or merely stored request also counts as loading here.
    bool isLoading = !_slot.IsEmpty() && !_slot.IsShown();
    if (sprite && !isLoading && sprite == Visibility().Sprite()) return;  // a release would hide it for a moment
    // Also drops a pending load, which would otherwise replace this sprite later. The slot keeps
    // no handle to the new sprite, so something else must keep it loaded.
    Release();
    ShowAsset(sprite);
}

void PrefabAssetReferenceReleaseBehaviour::Clear() {
    if (_clearAllChildrenOnLoad) Core::TransformExtensions::DestroyChildren(GetObject());
    Engine::Destroy(_instantiatedPrefab.Get());
}

void PrefabAssetReferenceReleaseBehaviour::OnAssetLoading() {
    // If the old copy is kept here, ShowAsset removes it later. The slot skips this call for an
    // asset that is ready at once, so ShowAsset clears in either case.
    if (!_destroyOldPrefabAfterNewLoadCompletes) Clear();
}

void PrefabAssetReferenceReleaseBehaviour::ShowAsset(Engine::Object* asset) {
    auto* original = Engine::As<StageObject>(asset);
    // Removes just the own copy and leaves other children alone, even if _clearAllChildrenOnLoad
    // is set.
    if (!original) return Engine::Destroy(_instantiatedPrefab.Get());
    Clear();
    StageObject& instance = Engine::Instantiate(*original, &GetObject());
    _instantiatedPrefab = &instance;
    instance.SetName(original->Name());
    instance.GetTransform().SetLocalPosition({0, 0, 0});
}

void CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour::OnCreate() {
    PrefabAssetReferenceReleaseBehaviour::OnCreate();
    // Starts invisible, so that the first copy fades in rather than appearing at once.
    Fade(0, 0);
}

// Starts to fade out the old copy. Doesn't call the function of the base class, because it may destroy the copy immediately. ShowAsset destroys the
// copy later.
void CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour::OnAssetLoading() {
    if (_targetCanvasGroup && _targetCanvasGroup->Alpha() > 0) _fadeInTimer.BeginFadeOut();
    Fade(0, _fadeOutDuration);
}

void CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour::ShowAsset(Engine::Object* asset) {
    // Replaces the copy before the fade-in starts, so the old one doesn't become visible again.
    // With the default durations, a load that ends 0.1 s after the fade-out began gives a fade-in
    // of 0.1 s, and one that takes 2 s gives 0.5 s.
    PrefabAssetReferenceReleaseBehaviour::ShowAsset(asset);
    asset ? Fade(_fadeInTargetAlpha, _fadeInTimer.BeginFadeIn(_fadeInDuration)) : Fade(0, 0);
}

void CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour::Fade(float alpha, float duration) {
    // Two fades would write to the same alpha, so the old one ends first.
    if (_fade) _fade->Kill();
    if (!_targetCanvasGroup) return;
    if (duration <= 0) return _targetCanvasGroup->SetAlpha(alpha);
    _fade = &Engine::Animate(*_targetCanvasGroup, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, alpha, duration);
    _fade->SetUnscaled();
}

void RendererMaterialAssetReferenceReleaseBehaviour::ShowAsset(Engine::Object* asset) {
    // A release passes null, so the renderer lets go of the material before the slot drops its
    // handle.
    if (auto* renderer = GetComponent<Engine::Renderer>()) renderer->SetMaterial(Engine::As<Engine::Material>(asset));
}

// An invalid reference changes nothing: no component is added, and an asset shown earlier stays.
// Repeated calls on one object share its component, so a new reference replaces the old one
// instead of competing with it.
template <class Behaviour, class T>
static Behaviour* SetReference(StageObject& object, const AssetReference<T>& reference) {
    if (!reference.HasValidKey()) {
        Debug::LogError(fmt::format("Asset reference '{}' is not valid. Target '{}'", reference.Key(), object.Path()), &object);
        return nullptr;
    }
    Behaviour& behaviour = object.GetOrAddComponent<Behaviour>();
    behaviour.SetAssetReference(reference);
    return &behaviour;
}

// The image only leads to its object. The behaviour looks for the Image or SpriteRenderer there
// itself.
SpriteReferenceReleaseBehaviour* FetchableReleaseUtils::SetSpriteRef(const Engine::Component& image,
                                                                     const AssetReference<Engine::Sprite>& reference) {
    return SetReference<SpriteReferenceReleaseBehaviour>(image.GetObject(), reference);
}
PrefabAssetReferenceReleaseBehaviour* FetchableReleaseUtils::SetPrefabRef(StageObject& object, const AssetReference<StageObject>& reference) {
    return SetReference<PrefabAssetReferenceReleaseBehaviour>(object, reference);
}
RendererMaterialAssetReferenceReleaseBehaviour* FetchableReleaseUtils::SetMaterialRef(const Engine::Renderer& renderer,
                                                                                      const AssetReference<Engine::Material>& reference) {
    return SetReference<RendererMaterialAssetReferenceReleaseBehaviour>(renderer.GetObject(), reference);
}

void SpriteReferenceReleaseBehaviour::Describe(Engine::TypeBuilder<SpriteReferenceReleaseBehaviour>& type) {
    type.Field<&SpriteReferenceReleaseBehaviour::_visibility>();
}
void PrefabAssetReferenceReleaseBehaviour::Describe(Engine::TypeBuilder<PrefabAssetReferenceReleaseBehaviour>& type) {
    type.Fields<&PrefabAssetReferenceReleaseBehaviour::_clearAllChildrenOnLoad,
                &PrefabAssetReferenceReleaseBehaviour::_destroyOldPrefabAfterNewLoadCompletes>();
}
void CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour::Describe(
    Engine::TypeBuilder<CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour>& type) {
    using Self = CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour;
    type.Base<PrefabAssetReferenceReleaseBehaviour>();
    type.Field<&Self::_targetCanvasGroup>().Needed();
    type.Field<&Self::_fadeInTargetAlpha>().Between(0, 1);
    // 0 is allowed: Fade then sets the alpha at once without a tween.
    type.Field<&Self::_fadeInDuration>().AtLeast(0);
    type.Field<&Self::_fadeOutDuration>().AtLeast(0);
}
static const Engine::Described<CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour, RendererMaterialAssetReferenceReleaseBehaviour> described;
static const Engine::NeedsComponent<RendererMaterialAssetReferenceReleaseBehaviour, Engine::Renderer> materialNeedsRenderer;

}  // namespace Orvo::FetchableAssets
