#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "services/Fwd.h"

namespace Entities::Authentication {
class UserIdView;
}  // namespace Entities::Authentication

namespace Entities::Global {
struct EventFirstAppOpen;
struct EventLoadCompleted;
}  // namespace Entities::Global
