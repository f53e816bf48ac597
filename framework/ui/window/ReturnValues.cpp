#include "framework/ui/window/ReturnValues.h"

#include "engine/types/Type.h"

namespace Orvo::View {

static const Engine::Described<BoolReturnValue> describedBool;
static const Engine::Described<IntReturnValue> describedInt;
static const Engine::Described<StringReturnValue> describedString;

}  // namespace Orvo::View
