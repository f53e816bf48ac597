#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/assets/AssetSlot.h"
#include "framework/core/assets/MissingSpriteVisibilityController.h"

namespace Orvo::FetchableAssets {

// Loads an asset for another component of the same object. Releases it when another asset is set or the object is destroyed. Until the
// component is first enabled, the request is only stored.
class AAssetReferenceReleaseBehaviour : public Engine::Component, protected IAssetDisplay {
public:
    bool IsEmpty() const { return _slot.IsEmpty(); }
    void Release() { _slot.Release(); }

protected:
    void OnEnable() override { _slot.Open(); }
    void OnDestroy() override { _slot.Release(); }
    void OnAssetFailed(const std::string& reason) override;

    AssetSlot _slot{*this};
};

// A component that loads the sprites of visual presets itself.
class ISpriteLoader {
public:
    virtual ~ISpriteLoader() = default;
    virtual void SetSpriteReference(const Engine::AssetReference<Engine::Sprite>& reference) = 0;
};

// Shows a sprite in the Image or SpriteRenderer of the same object.
class SpriteReferenceReleaseBehaviour : public AAssetReferenceReleaseBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpriteReferenceReleaseBehaviour>& type);
    void SetAssetReference(const Engine::AssetReference<Engine::Sprite>& reference);
    // Shows a sprite that is already loaded.
    void SetSprite(Engine::Sprite* sprite);

protected:
    void OnCreate() override { Visibility(); }
    void OnAssetLoading() override { Visibility().BeginFadeOut(); }
    void ShowAsset(Engine::Object* asset) override;

private:
    // Finds the image at the first use, because sprites can be set before the object is first activated.
    MissingSpriteVisibilityController& Visibility();
    MissingSpriteVisibilityController _visibility;
    bool _hasTargets = false;
};

// Creates a copy of a template as child of this object and replaces the previous one.
class PrefabAssetReferenceReleaseBehaviour : public AAssetReferenceReleaseBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PrefabAssetReferenceReleaseBehaviour>& type);
    void SetAssetReference(const Engine::AssetReference<Engine::StageObject>& reference) { _slot.Load(reference); }

protected:
    void OnAssetLoading() override;
    void ShowAsset(Engine::Object* asset) override;

private:
    void Clear();

    bool _clearAllChildrenOnLoad = true;
    bool _destroyOldPrefabAfterNewLoadCompletes = false;
    Engine::Ref<Engine::StageObject> _instantiatedPrefab;
};

// Creates a copy of a template as child of this object. Fades in the new copy while the previous one fades out.
class CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour : public PrefabAssetReferenceReleaseBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CanvasGroupFadeInPrefabAssetReferenceReleaseBehaviour>& type);

protected:
    void OnCreate() override;
    void OnAssetLoading() override;
    void ShowAsset(Engine::Object* asset) override;

private:
    void Fade(float alpha, float duration);

    Engine::Ref<Engine::CanvasGroup> _targetCanvasGroup;
    float _fadeInTargetAlpha = 1;
    float _fadeInDuration = 0.5f;
    float _fadeOutDuration = 0.25f;
    FadeInTimer _fadeInTimer;
    Engine::Ref<Engine::Tween> _fade;
};

// Sets the material of the Renderer on the same object.
class RendererMaterialAssetReferenceReleaseBehaviour : public AAssetReferenceReleaseBehaviour {
public:
    void SetAssetReference(const Engine::AssetReference<Engine::Material>& reference) { _slot.Load(reference); }

protected:
    void ShowAsset(Engine::Object* asset) override;
};

// Shows an asset on an object and adds the component for it if necessary. If the reference is invalid, logs an error and returns null.
namespace FetchableReleaseUtils {

SpriteReferenceReleaseBehaviour* SetSpriteRef(const Engine::Component& image, const Engine::AssetReference<Engine::Sprite>& reference);
PrefabAssetReferenceReleaseBehaviour* SetPrefabRef(Engine::StageObject& object, const Engine::AssetReference<Engine::StageObject>& reference);
RendererMaterialAssetReferenceReleaseBehaviour* SetMaterialRef(const Engine::Renderer& renderer,
                                                               const Engine::AssetReference<Engine::Material>& reference);

}  // namespace FetchableReleaseUtils

}  // namespace Orvo::FetchableAssets
