#pragma once

#include "app/Mistakes.h"

namespace App {

// Steps of a lesson that would never end.
void CheckLesson(Engine::Object& asset, TellMistake tell);

// What shows only beside all other files: lessons that begin on another screen or again and again, and hands that find nothing to point at.
void CheckLessons(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
