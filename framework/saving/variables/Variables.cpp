#include "framework/saving/variables/Variables.h"

#include "engine/types/Type.h"

namespace Orvo::DataStructures {

static const Engine::Described<BoolVariable> describedBool;
static const Engine::Described<IntVariable> describedInt;
static const Engine::Described<FloatVariable> describedFloat;
static const Engine::Described<DoubleVariable> describedDouble;
static const Engine::Described<StringVariable> describedString;
static const Engine::Described<ListOfStringsVariable> describedList;
static const Engine::Described<Vector2Variable> describedVector2;
static const Engine::Described<Vector3Variable> describedVector3;
static const Engine::Described<FloatRangeVariable> describedRange;
static const Engine::Described<TemplateObjectReference> describedTemplate;

}  // namespace Orvo::DataStructures
