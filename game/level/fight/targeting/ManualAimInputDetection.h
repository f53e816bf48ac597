#pragma once

#include "engine/input/Pointer.h"
#include "engine/math/Vector.h"
#include "framework/scheduling/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Level {

// Detects the player's finger on the ground. As long as the finger touches the ground, weapons with manual aim shoot straight ahead, and the hero
// moves sideways with the finger.
class ManualAimInputDetection : public Orvo::View::AViewBehaviour,
                                public Engine::IPointerEnterHandler,
                                public Engine::IPointerDownHandler,
                                public Engine::IDragHandler,
                                public Engine::IPointerUpHandler {
public:
    static void Describe(Engine::TypeBuilder<ManualAimInputDetection>& type);

    bool IsPointerDown() const { return _isPointerDown; }
    bool IsAimEngaged() const { return _isAimEngaged; }

    // SignalAimPressed and SignalAimReleased are always sent. The other signals are only sent if the player has unlocked manual aim.
    Engine::Signal<> SignalAimPressed;
    Engine::Signal<Engine::Vector3> SignalAimPointUpdated;  // point on the ground under the finger; its z coordinate is at least ManualAimMinZ
    Engine::Signal<> SignalAimReleased;
    Engine::Signal<bool> SignalAimEngagedChanged;

    void OnPointerEnter(Engine::PointerEvent& event) override;
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    void RefreshRequirementState();
    bool IsReady() const { return IsVisible() && _isRequirementSatisfied; }
    void UpdateAimPoint(const Engine::PointerEvent& event);
    void SetAimEngaged(bool engaged);
    void EndPress();
    bool TryStartTutorial();

    std::uint32_t _layerMask = ~0u;  // layers of the ground
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    Engine::Ref<Orvo::Tutorials::ATutorialStepList> _tutorial;
    bool _isPointerDown = false;
    bool _isAimEngaged = false;
    bool _isRequirementSatisfied = false;
};

}  // namespace Entities::Level
