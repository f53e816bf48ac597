#include "services/web/WebAssetManager.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "services/web/WebRequest.h"

namespace Orvo::Utils {

using DynamicSprites::DynamicSpriteState;

WebSpriteAssetController::WebSpriteAssetController(std::string url, bool loadInstantly) : _url(std::move(url)) {
    if (loadInstantly) TryStartLoading();
}

void WebSpriteAssetController::TryStartLoading() {
    if (_state != DynamicSpriteState::InitializedNotLoading) return;
    if (_url.empty()) {
        Debug::LogWarning("Trying to download sprite with empty URL!");
        return Finish(DynamicSpriteState::FailedToLoad);
    }
    _state = DynamicSpriteState::Loading;
    Load(this, _url);
}

Engine::Task<> WebSpriteAssetController::Load(Engine::Ref<WebSpriteAssetController> self, std::string url) {
    try {
        Engine::Surface picture = co_await WebRequest::GetPicture(url);
        if (!self || self->_state != DynamicSpriteState::Loading) co_return;
        self->_texture = &Engine::Texture::Create(std::move(picture), url);
        self->Finish(DynamicSpriteState::LoadedSuccesfully);
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("Error while trying to fetch url {} - {}", url, error.what()));
        if (self && self->_state == DynamicSpriteState::Loading) self->Finish(DynamicSpriteState::FailedToLoad);
    }
}

void WebSpriteAssetController::Finish(DynamicSpriteState state) {
    _state = state;
    _updated.Dispatch();
}

Engine::Sprite* WebSpriteAssetController::CurrentSprite() {
    TryStartLoading();
    return _texture.Get();
}

void WebSpriteAssetController::Dispose() {
    Engine::Destroy(_texture.Get());
    _texture = nullptr;
    _state = DynamicSpriteState::InitializedNotLoading;
}

std::shared_ptr<WebSpriteAssetController> WebAssetManager::GetWebSprite(const std::string& url, bool loadInstantly) {
    std::shared_ptr<WebSpriteAssetController>& controller = _webSpriteControllers[url];
    if (!controller) controller = std::make_shared<WebSpriteAssetController>(url);
    if (controller->State() == DynamicSpriteState::FailedToLoad) controller->Dispose();  // tries again, because the device may have been offline
    if (loadInstantly) controller->TryStartLoading();
    return controller;
}

static const Engine::Described<WebAssetManager> described;

}  // namespace Orvo::Utils
