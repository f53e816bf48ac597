#pragma once

#include "engine/Fwd.h"
#include "engine/tasks/Task.h"

// Functions that bring the game to a state in which automatic players can use it.
namespace App {

// Skips the introduction and the first night.
void StartAtHome();
// Unlocks the automatic mode, even before players can use it.
void AllowAutoPlay();
// Turns on the automatic activation of all abilities that the hero and the wall have now.
void ActivateAbilitiesAutomatically();
// Ends all tutorials, and closes the windows that open automatically at the start. Call it when the game has loaded.
Engine::Task<> SkipTutorials();
// Closes windows that open automatically, such as those with the contents of a chest.
Engine::Task<> CloseAutomaticWindows();
// Returns the object of the topmost open window, or null.
Engine::StageObject* TopWindow();

}  // namespace App
