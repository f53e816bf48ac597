/*
 * Holds the steps of a singleton that need no template parameter: the newest instance displaces an
 * earlier one, and its object is marked by name and kept when scenes load.
 */
#include "framework/core/scene/Singleton.h"

#include <fmt/format.h>

#include "engine/objects/Names.h"
#include "engine/objects/Scene.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

void ASingleton::ReplaceAndKeepAcrossScenes(ASingleton* previous) {
    if (previous) {
        Debug::LogError(fmt::format("[Singleton] An instance of \"{}\" was already created", Engine::ShortName(typeid(*this))), this);
        Engine::Destroy(previous);
    }
    Engine::StageObject& object = GetObject();
    // An object made by CreateHost already has the prefix, so the check keeps it from being added
    // twice.
    if (object.Name().find("(singleton)") == std::string::npos) object.SetName("(singleton) " + object.Name());
    Engine::Scene::KeepAcrossLoads(object);
}

void ASingleton::ReportDestroyed(const std::type_info& type) {
    Debug::LogWarning(fmt::format("[Singleton] Instance '{}' already destroyed on application quit. Won't create again - returning null.",
                                  Engine::ShortName(type)));
}

Engine::StageObject& ASingleton::CreateHost(const std::type_info& type) {
    return Engine::StageObject::Create("(singleton) " + Engine::ShortName(type));
}

}  // namespace Orvo::Utils
