#pragma once

#include "engine/content/DataReader.h"
#include "framework/core/definitions/AUniqueDefinition.h"

namespace Orvo::Loader {

// Base of all data sheets that define the boot. If a part of such a data sheet can't be read, the game doesn't start, because it would wait for something
// that isn't loaded.
class ABootDefinition : public Data::AUniqueDefinition, public Engine::INeedsAllData {
public:
    void OnUnreadable(const std::string& mistake) override {
        if (_mistake.empty()) _mistake = mistake;
    }
    // Throws if a part of the data couldn't be read.
    void RequireAllData() const {
        if (!_mistake.empty()) throw std::runtime_error(_mistake);
    }

private:
    std::string _mistake;
};

// Base of load items and groups of them. Other parts can wait until it is loaded.
class ALoadPartDefinition : public ABootDefinition {
public:
    // Prepares the part for a boot. If a boot is retried after an error, loads that succeeded or are still running are kept.
    virtual void Initialize() { Prepare(); }
    // Cancels the load and removes the part from the boot.
    virtual void Terminate();

    // Starts loading. Later calls return the same task.
    Engine::Task<> Load();
    // Returns a task that completes when the part is loaded and fails if loading fails.
    Engine::Task<> WhenLoaded() const;
    bool IsLoaded() const { return _loaded && _loaded->GetTask().Status() == Engine::TaskStatus::Succeeded; }

protected:
    // Resets the state if the part is new in this boot or its last load has failed. Otherwise keeps the state and returns false.
    bool Prepare();
    bool TakesPart() const { return _loaded != nullptr; }
    virtual Engine::Task<> Run() = 0;

private:
    Engine::Task<> RunToEnd();

    std::shared_ptr<Engine::Completion<>> _loaded;
    Engine::Task<> _running;
};

}  // namespace Orvo::Loader
