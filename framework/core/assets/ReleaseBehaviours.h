#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/assets/AssetSlot.h"
#include "framework/core/assets/MissingSpriteVisibilityController.h"

namespace Engine {
class CanvasGroup;
class Material;
class Renderer;
}  // namespace Engine

namespace Orvo::FetchableAssets {

// Stands beside what shows an asset: loads the one that is asked for, and gives it back when another is, or with its object.
// While it was never enabled, it only remembers what was asked.
class AAssetReferenceReleaseBehaviour : public Engine::Component, protected IAssetShower {
public:
    bool IsEmpty() const { return _slot.IsEmpty(); }
    void Release() { _slot.Release(); }

protected:
    void OnEnable() override { _slot.Open(); }
    void OnDestroy() override { _slot.Release(); }
    void OnAssetFailed(const std::string& reason) override;

    AssetSlot _slot{*this};
};

// In the image or the sprite renderer on its object.
class SpriteReferenceReleaseBehaviour : public AAssetReferenceReleaseBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpriteReferenceReleaseBehaviour>& type);
    void SetAssetReference(const Engine::AssetReference<Engine::Sprite>& reference) { _slot.Load(reference); }
    // One that is in memory anyway.
    void SetSprite(Engine::Sprite* sprite);

protected:
    void OnCreate() override;
    void OnAssetLoading() override { _visibility.BeginFadeOut(); }
    void ShowAsset(Engine::Object* asset) override;

private:
    MissingSpriteVisibilityController _visibility;
};

// A copy of a template below its object, in place of whatever stood there.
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

// The same, fading from the old one to the new.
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
    ReturnTime _returnTime;
    Engine::Ref<Engine::Tween> _fade;
};

// On the renderer of its object.
class RendererMaterialAssetReferenceReleaseBehaviour : public AAssetReferenceReleaseBehaviour {
public:
    void SetAssetReference(const Engine::AssetReference<Engine::Material>& reference) { _slot.Load(reference); }

protected:
    void ShowAsset(Engine::Object* asset) override;
};

// Shows an asset without a component that was placed for it. None, and a word in the log, when there is no such asset.
class FetchableReleaseUtils {
public:
    static SpriteReferenceReleaseBehaviour* SetSpriteRef(const Engine::Component& image,
                                                         const Engine::AssetReference<Engine::Sprite>& reference);
    static PrefabAssetReferenceReleaseBehaviour* SetPrefabRef(Engine::StageObject& object,
                                                              const Engine::AssetReference<Engine::StageObject>& reference);
    static RendererMaterialAssetReferenceReleaseBehaviour* SetMaterialRef(const Engine::Renderer& renderer,
                                                                          const Engine::AssetReference<Engine::Material>& reference);
};

}  // namespace Orvo::FetchableAssets
