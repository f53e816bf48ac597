/*
 * Keeps UI elements at the screen position of places in the world. Initialize sets the place, then
 * each late frame projects it through the camera into the space of the element's parent. The label
 * for the unlock price builds on this and then pushes itself back inside the canvas.
 */
#include "game/level/view/feedback/WorldUIComponent.h"

#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/scene/CameraService.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

void WorldUIComponent::Initialize(Engine::Transform& place, float scale) {
    _anchor = &place;
    GetTransform().SetLocalScale(Engine::Vector3(scale));
    GetTransform().SetLocalRotation({1, 0, 0, 0});
    // Places the element at once, so that one reused from the pool doesn't show up at its former
    // position until the next late frame.
    MoveTo(GetObject(), place);
}

void WorldUIComponent::OnLateFrame() {
    // When the place no longer exists, the element asks to go back to its pool.
    if (_anchor) MoveTo(GetObject(), *_anchor);
    else Despawn();
}

void WorldUIComponent::MoveTo(Engine::StageObject& element, const Engine::Transform& place) {
    auto* view = Orvo::Core::AGame::Service<Utils::CameraService>();
    auto* parent = element.Parent() ? Engine::As<Engine::RectTransform>(&element.Parent()->GetTransform()) : nullptr;
    // Without a camera or a parent with a RectTransform, the element stays where it is.
    if (!view || !view->Camera() || !parent) return;
    Engine::Vector3 screen = view->Camera()->WorldToScreen(place.Position());
    auto local = parent->ScreenToLocal({screen.x, screen.y}, Engine::Canvas::CameraOf(element));
    if (local) element.GetTransform().SetLocalPosition({*local, 0});
}

void CellUnlockCostDisplay::OnLateFrame() {
    // The base class must go first: it sets the position anew from the anchor, so the shift below
    // doesn't add up over the frames.
    WorldUIComponent::OnLateFrame();
    const Engine::Canvas* canvas = Engine::Canvas::Of(GetObject());
    if (!canvas) return;
    auto& rect = Engine::RectTransform::Of(GetObject());
    auto corners = rect.WorldCorners(), screen = Engine::RectTransform::Of(canvas->RootCanvas().GetObject()).WorldCorners();
    // Corner 0 supplies the left edge and corner 2 the right edge. If the canvas starts at 0 and
    // the label at -30, the shift is 30. If the label ends 30 beyond the right edge, it is -30. A
    // label inside the canvas gives 0.
    float shift = std::max(screen[0].x - corners[0].x, 0.f) + std::min(screen[2].x - corners[2].x, 0.f);
    if (shift != 0) rect.SetPosition(rect.Position() + Engine::Vector3(shift, 0, 0));
}

void CellUnlockCostDisplay::SetUnlockCurrency(const Orvo::Currencies::CurrencyAmount& price, int owned) {
    if (_currencyDisplay) _currencyDisplay->SetAmount(price);
    SetNumber(_owned, owned);
    // Owning exactly the price is enough.
    SetToggle(_payable, owned >= price.ExactValue());
}

void CellUnlockCostDisplay::ShowNotAffordable() {
    if (_refused) _refused->Play();
}

void CellUnlockCostDisplay::Describe(Engine::TypeBuilder<CellUnlockCostDisplay>& type) {
    type.Fields<&CellUnlockCostDisplay::_currencyDisplay, &CellUnlockCostDisplay::_owned, &CellUnlockCostDisplay::_payable,
                &CellUnlockCostDisplay::_refused>();
}

}  // namespace Entities::Level
