#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/assets/AssetSlot.h"
#include "framework/core/assets/IFetchableLoadable.h"
#include "framework/core/assets/ReleaseBehaviours.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::FetchableAssets {

// A view that keeps its asset loaded only while it is shown, unless _keepLoadedOnHide is set. Its toggle is on while the asset is loaded.
class AFetchableSetter : public View::AViewBehaviour, public IFetchableLoadable, protected IAssetDisplay {
public:
    static void Describe(Engine::TypeBuilder<AFetchableSetter>& type);
    bool IsLoaded() const override { return _slot.IsDone(); }
    Engine::Signal<IFetchableLoadable&>& LoadedStateChanged() override { return _loadedStateChanged; }

protected:
    // Loads and shows the asset. If the reference is empty, releases the current asset without logging an error.
    void Load(const Engine::AnyAssetReference& reference);
    void Release();
    virtual void Apply(Engine::Object* asset) = 0;

    void OnEnable() override;
    void OnHide() override;
    void OnDestroy() override;
    void OnAssetLoading() override { UpdateLoadedState(); }
    void ShowAsset(Engine::Object* asset) final;
    void OnAssetFailed(const std::string& reason) override;

    AssetSlot _slot{*this};

private:
    void UpdateLoadedState();

    Engine::Ref<StateControls::AToggleableBehaviour> _loadedToggleable;
    bool _keepLoadedOnHide = false;
    bool _lastNotifiedLoaded = true;
    Engine::Signal<IFetchableLoadable&> _loadedStateChanged;
};

class FetchableSpriteSetter : public AFetchableSetter, public ISpriteLoader {
public:
    static void Describe(Engine::TypeBuilder<FetchableSpriteSetter>& type);
    FetchableSpriteSetter() { _visibility.FadeInDuration = 0.25f; }
    // Shows this sprite until the view is hidden. When the view is shown again, it shows the default sprite, unless _keepLoadedOnHide is set.
    void SetSpriteReference(const Engine::AssetReference<Engine::Sprite>& reference) override { Load(reference); }

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnAssetLoading() override;
    void Apply(Engine::Object* asset) override;

private:
    Engine::Ref<Engine::Image> _targetImage;
    Engine::Ref<Engine::SpriteRenderer> _targetSpriteRenderer;
    Engine::AssetReference<Engine::Sprite> _defaultSpriteReference;
    MissingSpriteVisibilityController _visibility;
};

class FetchableMaterialSetter : public AFetchableSetter {
public:
    static void Describe(Engine::TypeBuilder<FetchableMaterialSetter>& type);
    void SetMaterialReference(const Engine::AssetReference<Engine::Material>& reference) { Load(reference); }

protected:
    void OnShow() override;
    void Apply(Engine::Object* asset) override;

private:
    Engine::Ref<Engine::Renderer> _targetRenderer;
    Engine::Ref<Engine::Graphic> _targetGraphic;
    Engine::AssetReference<Engine::Material> _defaultMaterialReference;
};

// Shows an instance of a template. If another template must be loaded first, shows nothing until then. Each time the view is shown, it shows the last
// requested template again, or the default one if there is none.
class FetchablePrefabSetter : public AFetchableSetter {
public:
    static void Describe(Engine::TypeBuilder<FetchablePrefabSetter>& type);
    void SetPrefabReference(const Engine::AssetReference<Engine::StageObject>& reference);
    Engine::StageObject* CurrentInstance() const { return _currentInstance.Get(); }

protected:
    void OnShow() override;
    void OnAssetLoading() override;
    void Apply(Engine::Object* asset) override;

private:
    Engine::AssetReference<Engine::StageObject> _defaultPrefabReference;
    Engine::AssetReference<Engine::StageObject> _prefabReference;  // the requested template
    Engine::Ref<Engine::Transform> _parent;                        // the parent of the instance; if null, the object of this setter
    bool _instantiateInWorldSpace = false;                         // if true, the template's position and rotation are those in the world
    Engine::Ref<Engine::StageObject> _currentInstance;
};

}  // namespace Orvo::FetchableAssets
