#pragma once

#include "engine/types/EngineEvent.h"
#include "engine/ui/Button.h"

namespace Orvo::CustomUI {

class AProgressDisplay;

// A button for actions that can't be undone. It sends Clicked only after it was held for a while. A short tap sends QuickClicked instead. The
// player can cancel by moving the finger off the button.
class HoldButton : public Engine::Button {
public:
    static void Describe(Engine::TypeBuilder<HoldButton>& type);

    Engine::EngineEvent<> QuickClicked;
    Engine::EngineEvent<> LongClicked;  // sent together with Clicked
    float RequiredHoldTime() const { return _requiredHoldTime; }

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnPointerExit(Engine::PointerEvent& event) override;
    void OnPointerClick(Engine::PointerEvent& event) override;

protected:
    void OnDisable() override;
    void OnFrame() override;

private:
    void SetHoldTime(float seconds);

    float _requiredHoldTime = 1;
    bool _retainHoldTime = false;  // if true, the progress decreases gradually after the release; if false, it stays and the next touch continues it
    float _retainHoldTimeCoef = 1;
    bool _useUnscaledTime = true;
    Engine::Ref<AProgressDisplay> _progress;

    float _holdTime = 0;
    bool _isHeld = false;
    bool _hasClicked = false;  // true if Clicked was already sent during the current touch
};

}  // namespace Orvo::CustomUI
