#include "framework/saving/SaveSerializer.h"

#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Saving {

static std::unique_ptr<Engine::JsonSerializer> global;
static const Core::ClearOnReboot forget(global);
static std::vector<std::shared_ptr<Engine::JsonConverter>> addedConverters;
static const Core::ClearOnReboot forgetAliases(SaveSerializer::TypeAliases);

class AliasBinder : public Engine::TypeNameBinder {
public:
    const Engine::Type& Find(std::string_view name) const override {
        auto alias = SaveSerializer::TypeAliases.find(name);
        return TypeNameBinder::Find(alias == SaveSerializer::TypeAliases.end() ? name : alias->second);
    }
};

static bool OnProblem(const Engine::JsonProblem& problem) {
    if (dynamic_cast<const Engine::UnknownMemberError*>(&problem.error)) {
        Debug::LogWarning(fmt::format("[AJsonDocDataStorage] {}", problem.error.what()));
        return true;
    }
    if (!problem.inList || !dynamic_cast<const Engine::TypeNameError*>(&problem.error)) return false;
    bool ignore = SaveSerializer::IgnoreMissingTypeInBinder;
    Debug::LogError(fmt::format("[AJsonDocDataStorage] Unable to bind type{}. Path: {} Msg: {}", ignore ? " - IGNORING" : "", problem.path, problem.error.what()));
    return ignore;
}

Engine::JsonSettings SaveSerializer::CreateSettings() {
    if (!Data::GlobalData::IsRuntimeLoaded()) {
        throw std::logic_error(
            "Global data not loaded!, Could not initialize Translator Converters! Consider using GlobalData.WhenGlobalDataLoadedPromise.");
    }
    Engine::JsonSettings settings;
    settings.failOnUnknownMembers = WarnAboutMissingMember;
    settings.onError = OnProblem;
    settings.binder = std::make_shared<AliasBinder>();
    for (IConverterProvider* provider : Data::GlobalData::GetAll<IConverterProvider>()) settings.AddConverter(provider->GetConverter(), true);
    for (const auto& converter : addedConverters) settings.AddConverter(converter, true);
    return settings;
}

Engine::JsonSerializer SaveSerializer::Tolerant(const Engine::JsonSerializer& serializer, std::function<void(const Engine::JsonProblem&)> report) {
    Engine::JsonSerializer tolerant = serializer;
    tolerant.settings.onError = [handled = serializer.settings.onError, report = std::move(report)](const Engine::JsonProblem& problem) {
        if (!handled || !handled(problem)) report(problem);
        return true;
    };
    return tolerant;
}

Engine::JsonSerializer& SaveSerializer::Global() {
    if (!global) global = std::make_unique<Engine::JsonSerializer>(CreateSettings());
    return *global;
}

void SaveSerializer::AddConverter(std::shared_ptr<Engine::JsonConverter> converter) {
    if (global) global->settings.AddConverter(converter, true);
    addedConverters.push_back(std::move(converter));
}

void SaveSerializer::RemoveConverter(const std::shared_ptr<Engine::JsonConverter>& converter) {
    if (global) std::erase(global->settings.converters, converter);
    std::erase(addedConverters, converter);
}

}  // namespace Orvo::Saving
