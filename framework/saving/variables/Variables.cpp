/*
 * Passes the concrete classes of Variables.h to Engine::Described. AConstant appears only through
 * its subclass TemplateObjectReference.
 */
#include "framework/saving/variables/Variables.h"

#include "engine/types/Type.h"

namespace Orvo::DataStructures {

static const Engine::Described<BoolVariable, IntVariable, FloatVariable, DoubleVariable, StringVariable, ListOfStringsVariable, Vector2Variable,
                               Vector3Variable, FloatRangeVariable, TemplateObjectReference>
    described;

}  // namespace Orvo::DataStructures
