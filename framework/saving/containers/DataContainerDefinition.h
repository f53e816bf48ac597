#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::Saving {

class DataContainerStorage;

enum class DataContainerDefinitionLoadMode { OnDemand = 0, OnEnable = 1 };
enum class DataContainerDefinitionUnloadMode { WhenNotReferenced = 0, OnDomainReload = 1, DoNotUnload = 2 };

// Defines a file for persistent variables and how long it stays in memory. Definitions with the same path share one file.
class DataContainerDefinition : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<DataContainerDefinition>& type);

    const std::string& UniqueFilePath() const { return _uniqueFilePath; }
    void SetUniqueFilePath(std::string path) { _uniqueFilePath = std::move(path); }

    DataContainerStorage& Storage();

protected:
    void PlayModeStarted() override;
    void PlayModeEnded() override { _storage = nullptr; }
    void OnDisable() override;

private:
    std::string _uniqueFilePath;
    DataContainerDefinitionLoadMode _loadMode = DataContainerDefinitionLoadMode::OnDemand;
    DataContainerDefinitionUnloadMode _unloadMode = DataContainerDefinitionUnloadMode::WhenNotReferenced;
    std::shared_ptr<DataContainerStorage> _storage;
};

}  // namespace Orvo::Saving
