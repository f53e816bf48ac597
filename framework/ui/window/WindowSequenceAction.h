#pragma once

#include "framework/scheduling/sequencer/SequenceActions.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Orvo::View {

// Opens a window as a step of a sequence. The sequence continues when the window has closed.
//
//     sequencer->Append(std::make_shared<WindowSequenceAction>(_giftWindow.Get(), gift));
class WindowSequenceAction : public SequenceActions::ARoutineSequenceAction {
public:
    explicit WindowSequenceAction(WindowDefinition* window, Core::Param context = {}, Engine::Action<> notOpened = {})
        : _window(window), _context(std::move(context)), _notOpened(std::move(notOpened)) {}

private:
    Engine::Steps RoutineMethod() override;

    Engine::Ref<WindowDefinition> _window;
    Core::Param _context;
    Engine::Action<> _notOpened;  // called if the window can't be opened
};

}  // namespace Orvo::View
