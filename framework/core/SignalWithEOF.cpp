#include "framework/core/SignalWithEOF.h"

namespace Orvo::Core {

void CallOnEndOfFrame(Engine::Action<> action) { action(); }

}  // namespace Orvo::Core
