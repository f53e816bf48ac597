/*
 * Registers a service manager on loading if its flag says so, and can move it under the game's
 * object to protect it.
 */
#include "framework/core/AServiceManager.h"

#include "engine/Scene.h"

namespace Orvo::Core {

void ABaseServiceManager::OnLoaded() {
    if (_regInGlobalManager) RegisterService();
}

void ABaseServiceManager::ApplyDestroyProtectionType() {
    switch (_destroyProtectionType) {
        case DestroyProtectionType::None:
            return;
        case DestroyProtectionType::MoveUnderGlobalManager:
            // Without a running game the object stays where it is.
            if (AGame* game = AGame::Instance()) GetObject().SetParent(&game->GetObject());
            return;
        case DestroyProtectionType::DontDestroyOnLoad:
            return;
    }
    throw std::out_of_range("There is no such destroy protection");
}

}  // namespace Orvo::Core
