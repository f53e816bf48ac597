/*
 * Lets described fields decide whether a manager registers itself and how it outlives its scene.
 * AServiceManager applies the protection before it calls OnLoaded, so the object has moved before
 * the service can be found.
 */
#include "framework/core/game/AServiceManager.h"

#include "engine/objects/Scene.h"
#include "engine/types/Type.h"

namespace Orvo::Core {

void ABaseServiceManager::Describe(Engine::TypeBuilder<ABaseServiceManager>& type) {
    type.Name("Orvo.Core.GlobalManager.ABaseServiceManager");
    type.Field<&ABaseServiceManager::_regInGlobalManager>();
    type.Field<&ABaseServiceManager::_destroyProtectionType>().FormerName("onLoadAction").FormerName("awakeAction");
}

void ABaseServiceManager::OnLoaded() {
    if (_regInGlobalManager) RegisterService();
}

void ABaseServiceManager::ApplyDestroyProtectionType() {
    switch (_destroyProtectionType) {
        case DestroyProtectionType::None: return;
        case DestroyProtectionType::MoveUnderGlobalManager:
            // Without a root, the object stays where it is.
            if (AGame::HasInstance()) GetObject().SetParent(&AGame::Instance()->GetObject());  // there is no instance during a soft reboot
            return;
        case DestroyProtectionType::DontDestroyOnLoad: return Engine::Scene::KeepAcrossLoads(GetObject());
    }
    // Reached only if the stored number matches no enumerator, because each case returns.
    throw std::out_of_range("Unknown DestroyProtectionType");
}

}  // namespace Orvo::Core
