#pragma once

#include "engine/callbacks/Promise.h"
#include "engine/callbacks/Signal.h"
#include "framework/core/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::DynamicSprites {

enum class DynamicSpriteState { InitializedNotLoading = 0, Loading = 1, LoadedSuccesfully = 2, FailedToLoad = 3 };

// Provides a sprite that can be loaded later or change.
class IDynamicSpriteAssetController {
public:
    virtual ~IDynamicSpriteAssetController() = default;
    virtual Engine::Sprite* CurrentSprite() = 0;  // returns null if the sprite isn't available; the call may start loading it
    virtual Engine::Signal<>& OnSpriteUpdated() = 0;
    virtual DynamicSpriteState State() const = 0;
};

class ADynamicSprite : public Engine::Tracked, public IDynamicSpriteAssetController {
public:
    Engine::Sprite* CurrentSprite() override;
    Engine::Signal<>& OnSpriteUpdated() override { return _updated; }

protected:
    Engine::Ref<Engine::Sprite> _sprite;

private:
    Engine::Signal<> _updated;
};

// A sprite that is already loaded.
class ClassicDynamicSpriteAssetController : public ADynamicSprite {
public:
    explicit ClassicDynamicSpriteAssetController(Engine::Sprite* sprite);
    DynamicSpriteState State() const override;
};

// A sprite that becomes available when a promise is fulfilled.
class PromiseDynamicSpriteAsset : public ADynamicSprite {
public:
    explicit PromiseDynamicSpriteAsset(Engine::Promise<Engine::Sprite*>& promise);
    DynamicSpriteState State() const override { return _state; }

private:
    void OnResolved(Engine::Sprite* sprite);
    DynamicSpriteState _state = DynamicSpriteState::Loading;
};

// Shows a dynamic sprite, and a fallback until it is loaded. The owner of the source is responsible for loading it.
class DynamicSpriteDisplay : public View::AViewBehaviour {
public:
    using Source = std::shared_ptr<IDynamicSpriteAssetController>;
    static void Describe(Engine::TypeBuilder<DynamicSpriteDisplay>& type);
    void SetDynamicSprite(Source source);  // if source is null, shows the fallback

protected:
    void OnShow() override;

private:
    void UpdateSprite();

    Engine::Ref<Engine::Image> _image;
    Engine::Ref<StateControls::AToggleableBehaviour> _loadingToggle;
    Engine::Ref<Engine::Sprite> _fallbackSprite;
    Source _source;
};

}  // namespace Orvo::DynamicSprites
