/*
 * Lets a display show a sprite that may arrive later. A source holds the sprite and its state and
 * signals when they change; the display listens to it while it is shown and reads both again in
 * UpdateSprite. Without a source, OnShow leaves the image alone, so SetDynamicSprite sets the
 * fallback itself.
 */
#include "framework/ui/widgets/images/DynamicSpriteDisplay.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::DynamicSprites {

using Engine::Sprite;

Sprite* ADynamicSprite::CurrentSprite() { return _sprite.Get(); }

ClassicDynamicSpriteAssetController::ClassicDynamicSpriteAssetController(Sprite* sprite) { _sprite = sprite; }

DynamicSpriteState ClassicDynamicSpriteAssetController::State() const {
    return _sprite ? DynamicSpriteState::LoadedSuccesfully : DynamicSpriteState::FailedToLoad;
}

PromiseDynamicSpriteAsset::PromiseDynamicSpriteAsset(Engine::Promise<Sprite*>& promise) {
    promise.Then({this, &PromiseDynamicSpriteAsset::OnResolved});
    promise.Fail({this, [this](const std::exception_ptr&) { OnResolved(nullptr); }});
}

void PromiseDynamicSpriteAsset::OnResolved(Sprite* sprite) {
    // Sprite and state must both be set before the signal, because UpdateSprite reads them in its
    // handler.
    _sprite = sprite;
    _state = sprite ? DynamicSpriteState::LoadedSuccesfully : DynamicSpriteState::FailedToLoad;
    OnSpriteUpdated().Dispatch();
}

void DynamicSpriteDisplay::SetDynamicSprite(Source source) {
    _source = std::move(source);
    if (!_source && _image) _image->SetSprite(_fallbackSprite.Get());
    if (!_source && _loadingToggle) _loadingToggle->SetState(false);
    ShowAgain();
}

void DynamicSpriteDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (!_source) return;
    ListenWhileShown(_source->OnSpriteUpdated(), {this, &DynamicSpriteDisplay::UpdateSprite});
    // The sprite may have arrived before the display began to listen, so the first update can't
    // wait for the signal.
    UpdateSprite();
}

void DynamicSpriteDisplay::UpdateSprite() {
    // InitializedNotLoading (0) also counts as loading here, since the CurrentSprite call below
    // may start the load. States 2 and 3 turn the toggle off.
    if (_loadingToggle) _loadingToggle->SetState(_source->State() <= DynamicSpriteState::Loading);
    Sprite* sprite = _source->CurrentSprite();
    if (_image) _image->SetSprite(sprite ? sprite : _fallbackSprite.Get());
}

void DynamicSpriteDisplay::Describe(Engine::TypeBuilder<DynamicSpriteDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&DynamicSpriteDisplay::_image>().Needed();
    type.Fields<&DynamicSpriteDisplay::_loadingToggle, &DynamicSpriteDisplay::_fallbackSprite>();
}

}  // namespace Orvo::DynamicSprites
