#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/screen/IScreenDefinition.h"
#include "framework/ui/view/ViewSystemException.h"

namespace Orvo::View {

// Thrown if the scene of a screen can't be loaded.
class ScreenLoadingException : public ViewSystemException {
public:
    using ViewSystemException::ViewSystemException;
};

namespace ScreenLoading {

// Loads the scene in addition to the open ones. The caller must close it.
Engine::Task<Engine::Ref<Engine::Scene>> LoadScene(Engine::Ref<IScreenDefinition> screen);
// Returns the progress of a scene that is being loaded, from 0 to 1.
float Progress(const IScreenDefinition& screen);
// Returns a description for the log: "Scene 'scenes/Home' (ID:Home)".
std::string Describe(const IScreenDefinition& screen);

}  // namespace ScreenLoading

}  // namespace Orvo::View
