#pragma once

#include "engine/tasks/Task.h"
#include "engine/ui/Button.h"

namespace Entities::Global {

// Sends Clicked repeatedly while it is held, at shorter and shorter intervals. Stops when its ButtonLook shows it as unavailable, for example because
// the player's money is spent. After a repeated click, releasing the button sends no further one.
class HoldableButton : public Engine::Button {
public:
    static void Describe(Engine::TypeBuilder<HoldableButton>& type);
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnPointerExit(Engine::PointerEvent& event) override;
    void OnPointerClick(Engine::PointerEvent& event) override;

protected:
    void OnDisable() override;

private:
    Engine::Task<> Repeat();

    float _maxHoldInterval = 0.5f;
    float _minHoldInterval = 0.1f;
    float _holdIntervalDecrease = 0.1f;
    Engine::Task<> _hold;
    bool _hasRepeated = false;  // true if Clicked was already repeated since the button was pressed
};

}  // namespace Entities::Global
