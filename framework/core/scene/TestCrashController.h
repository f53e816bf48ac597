#pragma once

#include "engine/input/Pointer.h"

namespace Entities::Utils {

// Throws an exception if the player holds a hidden spot long enough, to test error reports.
class TestCrashController : public Engine::Component, public Engine::IPointerDownHandler, public Engine::IPointerUpHandler {
public:
    static void Describe(Engine::TypeBuilder<TestCrashController>& type);

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;

    // Throws an exception at the end of the frame.
    static void TestCrash();
    [[noreturn]] static void ThrowTestException();

private:
    Engine::Task<> WaitAndCrash();

    float _requiredPressDuration = 3;
    Engine::Task<> _waitRoutine;
};

}  // namespace Entities::Utils
