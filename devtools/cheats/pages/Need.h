#pragma once

#include <fmt/format.h>

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Debugging::Cheats {

// A service that may be there only at times. What needs it then fails, and says so.
template <class T>
T& Need() {
    if (T* service = Core::AGame::Service<T>()) return *service;
    throw std::runtime_error(fmt::format("There is no {} now", Engine::Type::NameOf(typeid(T))));
}

}  // namespace Orvo::Debugging::Cheats
