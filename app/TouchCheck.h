#pragma once

#include "app/Mistakes.h"

namespace Engine {
class StageObject;
}

namespace App {

// Whether a finger can reach each button that is seen on an object and below.
void CheckTouches(const Engine::StageObject& object, TellMistake tell);
// Whether a window that does nothing by itself can be left.
void CheckWayOut(const Engine::StageObject& window, TellMistake tell);

}  // namespace App
