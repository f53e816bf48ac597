/*
 * Tries out displays whose content arrives later than the request. One tester points its display
 * at a definition that loads asynchronously, and UpdateDisplay passes the result on to the atomic
 * displays. The other gives out a promise at once and fulfils it with a sprite after a delay. Both
 * begin on their own at the start and go on with each click.
 */
#include "devtools/show/LatePieceTesters.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/ui/widgets/images/DynamicSpriteDisplay.h"

namespace Orvo::CustomUI {

void LateThingDisplay::OnStart() {
    // The button is optional; without one, the first example simply stays.
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &LateThingDisplay::ShowNext});
    ShowNext();
}

void LateThingDisplay::ShowNext() {
    // The index only grows, and the modulo wraps it: three things are shown as 0, 1, 2, 0. The
    // check for an empty list also prevents a modulo by zero.
    if (!_things.empty()) SetReference(_things[_nextIndex++ % _things.size()]);
}

void LateThingDisplay::UpdateDisplay(LateThing* thing) {
    // Without a thing, the displays keep what they showed before.
    if (!thing) return;
    for (auto* display : GetObject().GetComponentsInChildren<IAtomicDisplay>(true)) display->DisplayObject(&thing->Thing());
}

void PromisedSpriteTester::OnStart() {
    if (_button) _button->Clicked.AddListener({this, &PromisedSpriteTester::ShowPromise});
    ShowPromise();
}

void PromisedSpriteTester::ShowPromise() {
    // The promise is a member because FulfilPromise needs it after this method has returned. It
    // must exist before the asset is made from it.
    _promise = std::make_unique<Engine::Promise<Engine::Sprite*>>();
    if (auto* display = GetComponent<DynamicSprites::DynamicSpriteDisplay>())
        display->SetDynamicSprite(std::make_shared<DynamicSprites::PromiseDynamicSpriteAsset>(*_promise));
    Core::SceneComponentExtensions::InvokeAfterTime(*this, {this, &PromisedSpriteTester::FulfilPromise}, _seconds);
}

void PromisedSpriteTester::FulfilPromise() { _promise->Dispatch(_sprite.Get()); }

void LateThing::Describe(Engine::TypeBuilder<LateThing>& type) {
    type.Base<SavedDefinition>();
    type.Field<&LateThing::_thing>();
}
void LateThingDisplay::Describe(Engine::TypeBuilder<LateThingDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&LateThingDisplay::_things>();
}
void PromisedSpriteTester::Describe(Engine::TypeBuilder<PromisedSpriteTester>& type) {
    type.Fields<&PromisedSpriteTester::_button, &PromisedSpriteTester::_sprite, &PromisedSpriteTester::_seconds>();
}
static const Engine::Described<LateThingsTranslator> described;

}  // namespace Orvo::CustomUI
