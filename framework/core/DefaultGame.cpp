/*
 * Logs an error and answers false in place of a real answer.
 */
#include "framework/core/DefaultGame.h"

#include "framework/core/Debug.h"

namespace Orvo::Core {

bool DefaultGame::ReportMissing() const {
    Debug::LogError("'IsFirstOpenInCurrentVersion' not implemented!", this);
    return false;
}

}  // namespace Orvo::Core
