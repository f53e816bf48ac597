#pragma once

#include "app/Mistakes.h"

namespace Engine {
class Object;
class StageObject;
}  // namespace Engine

namespace App {

// Whether a finger can reach each button that is seen on an object and below.
void CheckTouches(const Engine::StageObject& object, TellMistake tell);
// Whether a window that does nothing by itself can be left.
void CheckWayOut(const Engine::StageObject& window, TellMistake tell);
// Whether what a definition opens is one.
void CheckWindow(const Engine::Object& definition, TellMistake tell);

}  // namespace App
