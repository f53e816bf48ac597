#pragma once

#include "engine/tasks/Task.h"
#include "engine/ui/Button.h"

namespace Entities::Global {

// Clicks again and again while it is held, faster and faster.
class HoldableButton : public Engine::Button {
public:
    static void Describe(Engine::TypeBuilder<HoldableButton>& type);
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;

protected:
    void OnDisable() override;

private:
    Engine::Task<> Repeat();

    float _maxHoldInterval = 0.5f;
    float _minHoldInterval = 0.1f;
    float _holdIntervalDecrease = 0.1f;
    Engine::Task<> _hold;
};

}  // namespace Entities::Global
