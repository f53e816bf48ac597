#pragma once

#include "engine/types/EngineEvent.h"
#include "engine/ui/Button.h"

namespace Orvo::CustomUI {

class AProgressDisplay;

// A button for what can't be taken back: it clicks when it has been held long enough. A short touch is a quick click, and says so.
// Whoever thinks better of it slides off, and has done nothing.
class HoldButton : public Engine::Button {
public:
    static void Describe(Engine::TypeBuilder<HoldButton>& type);

    Engine::EngineEvent<> QuickClicked;
    Engine::EngineEvent<> LongClicked;  // together with Clicked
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
    bool _retainHoldTime = false;  // what was held runs down again, rather than waiting for the next touch
    float _retainHoldTimeCoef = 1;
    bool _useUnscaledTime = true;
    Engine::Ref<AProgressDisplay> _progress;

    float _holdTime = 0;
    bool _isHeld = false;
    bool _hasClicked = false;  // since it was touched
};

}  // namespace Orvo::CustomUI
