/*
 * Registers the bool, int and string return values as engine types.
 */
#include "framework/ui/window/ReturnValues.h"

#include "engine/types/Type.h"

namespace Orvo::View {

static const Engine::Described<BoolReturnValue, IntReturnValue, StringReturnValue> described;

}  // namespace Orvo::View
