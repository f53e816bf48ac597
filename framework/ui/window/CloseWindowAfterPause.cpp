#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/ui/window/WindowBehaviours.h"

namespace Orvo::View {

// Closes the window if the condition is met when the player returns to the game. Add it to windows whose text is outdated by then.
class CloseWindowAfterPause : public AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CloseWindowAfterPause>& type) { type.Field<&CloseWindowAfterPause::_condition>().Needed(); }

protected:
    void OnPause(bool isPaused) override { _hasReturned = !isPaused; }
    // Waits for the next frame, because timers are updated after the pause.
    void OnLateFrame() override {
        if (std::exchange(_hasReturned, false) && _condition && _condition->Evaluate()) CloseWindow(false);
    }

private:
    std::shared_ptr<Conditions::ICondition> _condition;
    bool _hasReturned = false;
};

}  // namespace Orvo::View
