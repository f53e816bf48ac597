/*
 * Starts a timer when the pointer goes down and cancels it when the pointer goes up. If the timer
 * runs out, the exception is thrown from a routine of the AGame instance at the end of a frame.
 */
#include "framework/core/scene/TestCrashController.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/NativeShare.h"
#include "framework/core/scene/SceneComponentExtensions.h"

namespace Entities::Utils {

using Engine::PointerEvent;
using Orvo::Core::AGame;
namespace SceneComponentExtensions = Orvo::Core::SceneComponentExtensions;

namespace {
const Engine::Described<TestCrashController> described;
}

void TestCrashController::Describe(Engine::TypeBuilder<TestCrashController>& type) { type.Field<&TestCrashController::_requiredPressDuration>(); }

void TestCrashController::OnPointerDown(PointerEvent&) {
    // Ends the wait of an earlier press, so that two never run at once.
    _waitRoutine.Cancel();
    _waitRoutine = StartRoutine(WaitAndCrash());
}
void TestCrashController::OnPointerUp(PointerEvent&) { _waitRoutine.Cancel(); }

Engine::Task<> TestCrashController::WaitAndCrash() {
    co_await Engine::Seconds(_requiredPressDuration);
    co_await Engine::Frames(1);
    TestCrash();
}

void TestCrashController::TestCrash() {
    // The routine belongs to the game, so releasing the pointer no longer stops it. Without a
    // game, nothing is thrown.
    if (AGame* game = AGame::Instance()) SceneComponentExtensions::InvokeOnEndOfFrame(*game, ThrowTestException);
}

void TestCrashController::ThrowTestException() {
    Orvo::Utils::AndroidToast::ShowMessage("Test Crash Invoked");
    throw std::runtime_error("Test Exception");
}

}  // namespace Entities::Utils
