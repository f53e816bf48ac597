#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/screen/IScreenDefinition.h"
#include "framework/ui/view/ViewSystemException.h"

namespace Orvo::View {

// The scene of a screen can't be had.
class ScreenLoadingException : public ViewSystemException {
public:
    using ViewSystemException::ViewSystemException;
};

class ScreenLoading {
public:
    // Opens it beside the others. Whoever asked closes it again.
    static Engine::Task<Engine::Ref<Engine::Scene>> LoadScene(Engine::Ref<IScreenDefinition> screen);
    // Of one that is being opened, from 0 to 1.
    static float Progress(const IScreenDefinition& screen);
    // For the log: "Scene 'scenes/Home' (ID:Home)".
    static std::string Describe(const IScreenDefinition& screen);
};

}  // namespace Orvo::View
