#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/ui/Selectable.h"

namespace Engine {

// A switch. Its check mark is visible while it is on.
class Toggle : public Selectable, public IPointerClickHandler {
public:
    static void Describe(TypeBuilder<Toggle>& type);

    Signal<bool> ValueChanged;

    bool IsOn() const { return _isOn; }
    void SetOn(bool on);
    void SetOnWithoutNotify(bool on);

    Graphic* CheckMark() const { return _checkMark.Get(); }

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    void ShowCheckMark() const;

    bool _isOn = false;
    Ref<Graphic> _checkMark;
};

}  // namespace Engine
