#pragma once

#include "engine/draw/Texture.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/ui/widgets/images/DynamicSpriteDisplay.h"

namespace Orvo::Utils {

// A sprite from the web. It is loaded when it is first requested, and stays in memory until Dispose.
class WebSpriteAssetController : public Engine::Tracked, public DynamicSprites::IDynamicSpriteAssetController {
public:
    explicit WebSpriteAssetController(std::string url, bool loadInstantly = false);
    ~WebSpriteAssetController() override { Dispose(); }

    void TryStartLoading();
    Engine::Sprite* CurrentSprite() override;
    Engine::Signal<>& OnSpriteUpdated() override { return _updated; }
    DynamicSprites::DynamicSpriteState State() const override { return _state; }
    // Releases the memory. The sprite is loaded again if it is needed.
    void Dispose();

private:
    static Engine::Task<> Load(Engine::Ref<WebSpriteAssetController> self, std::string url);
    void Finish(DynamicSprites::DynamicSpriteState state);

    std::string _url;
    Engine::Ref<Engine::Texture> _texture;
    Engine::Signal<> _updated;
    DynamicSprites::DynamicSpriteState _state{};
};

// Provides sprites from the web. All users of a URL share one sprite. If it couldn't be loaded, the next request for the URL tries again.
class WebAssetManager : public Core::AServiceManager<WebAssetManager> {
public:
    std::shared_ptr<WebSpriteAssetController> GetWebSprite(const std::string& url, bool loadInstantly);

private:
    std::unordered_map<std::string, std::shared_ptr<WebSpriteAssetController>> _webSpriteControllers;
};

}  // namespace Orvo::Utils
