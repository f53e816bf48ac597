/*
 * Offers the translator as a service of AGame for as long as its object lives, registering after
 * the base class is created and unregistering before the base class is destroyed.
 */
#include "framework/ui/window/WindowPositionTranslator.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::View {

static const Engine::Described<WindowPositionTranslator> described;

void WindowPositionTranslator::OnCreate() {
    CanvasPositionTranslator::OnCreate();
    Core::AGame::RegisterService<WindowPositionTranslator>(this);
}

void WindowPositionTranslator::OnDestroy() {
    Core::AGame::UnregisterService<WindowPositionTranslator>(this);
    CanvasPositionTranslator::OnDestroy();
}

}  // namespace Orvo::View
