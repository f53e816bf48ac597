/*
 * Turns new touches and mouse presses into short-lived particles from a pool. OnFrame finds
 * presses that have just begun and passes them to TryShowTap, which checks the player's setting
 * and whether the current screen or an open window restricts particles to UI. ShowTap then waits,
 * drops the press if it has become a drag, and otherwise places a particle until it is recycled.
 * Since nothing awaits ShowTap, several taps can be in progress at once.
 */
#include "game/common/TapParticles.h"

#include "engine/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Entities::Global {

using Orvo::Core::AGame;

// Stands in for a finger ID, so that touches and the mouse share the same methods.
static constexpr int Mouse = -1;

// Returns the position of a finger or the mouse on the screen. Returns nullopt if the finger was lifted or the mouse button was released.
static std::optional<Engine::Vector2> PositionOf(int pointer) {
    if (pointer == Mouse) return Engine::Input::IsMouseHeld() ? std::optional(Engine::Input::MousePosition()) : std::nullopt;
    const auto& touches = Engine::Input::Touches();
    auto found = std::ranges::find(touches, pointer, &Engine::Touch::fingerId);
    return found != touches.end() ? std::optional(found->position) : std::nullopt;
}

void TapParticleController::SetTapParticleEnabled(bool enabled) {
    // Without a variable nothing is stored, and TapParticleEnabled keeps returning true.
    if (!_tapParticleEnabledVariable) return;
    _tapParticleEnabledVariable->SetValue(enabled);
    _tapParticleEnabledVariable->SaveValue();
}

void TapParticleController::OnStart() {
    if (_tapParticlePrefab && _parent) _pool.Initialize("tapParticle", *_tapParticlePrefab, 5, false, &_parent->GetObject());
    else SetEnabled(false);
}

void TapParticleController::OnFrame() {
    for (const Engine::Touch& touch : Engine::Input::Touches()) {
        if (touch.phase == Engine::TouchPhase::Began) TryShowTap(touch.fingerId);
    }
    bool isHeld = Engine::Input::IsMouseHeld();
    // exchange stores the new state in every frame, so only the change from released to held
    // counts as a press.
    if (!std::exchange(_wasMouseHeld, isHeld) && isHeld) TryShowTap(Mouse);
}

void TapParticleController::TryShowTap(int pointer) {
    if (TapParticleEnabled() && ShowsParticles(pointer)) ShowTap(pointer, *PositionOf(pointer));
}

bool TapParticleController::ShowsParticles(int pointer) const {
    auto* screens = AGame::Service<Orvo::View::ScreenManager>();
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    std::string screen = screens ? screens->CurrentScreenID() : "";
    bool onlyOverUi = (windows && !windows->OpenedWindows().empty()) ||
                      std::ranges::any_of(_screensWithOnlyOverUI, [&](const auto& definition) { return definition && definition->ID() == screen; });
    return !onlyOverUi || Engine::EventSystem::IsPointerOverUi(pointer);
}

Engine::Task<> TapParticleController::ShowTap(int pointer, Engine::Vector2 position) {
    co_await Engine::UnscaledSeconds(TAP_TIME);
    // If the pointer is already up, its starting position is used. The distance is then 0, so a
    // short press always counts as a tap.
    Engine::Vector2 currentPosition = PositionOf(pointer).value_or(position);
    // For example, at 320 dots per inch, a pointer that is more than 160 pixels from its start is
    // dragging.
    if (glm::distance(position, currentPosition) > DRAG_INCHES * Engine::Screen::Dpi()) co_return;
    std::optional<Engine::Vector2> localPosition = _parent ? _parent->ScreenToLocal(currentPosition) : std::nullopt;
    if (!localPosition) co_return;
    Engine::Ref<Engine::StageObject> particle = &_pool.TakeOut(&_parent->GetObject(), false);
    particle->GetTransform().SetLocalPosition(Engine::Vector3(*localPosition, 0));
    co_await Engine::UnscaledSeconds(PARTICLE_TIME);
    // The particle may have been destroyed during the wait.
    if (particle) _pool.Recycle(*particle);
}

void TapParticleController::Describe(Engine::TypeBuilder<TapParticleController>& type) {
    type.Fields<&TapParticleController::_tapParticlePrefab, &TapParticleController::_parent, &TapParticleController::_tapParticleEnabledVariable,
                &TapParticleController::_screensWithOnlyOverUI>();
}

}  // namespace Entities::Global
