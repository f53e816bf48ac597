#pragma once

#include <fmt/format.h>

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Debugging::Cheats {

// Returns a service. Throws an error that names the service if it isn't available at the moment.
template <class T>
T& Need() {
    if (T* service = Core::AGame::Service<T>()) return *service;
    throw std::runtime_error(fmt::format("There is no {} now", Engine::Type::NameOf(typeid(T))));
}

}  // namespace Orvo::Debugging::Cheats
