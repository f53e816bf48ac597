#pragma once

#include "framework/core/definitions/AUniqueDefinition.h"

namespace Orvo::Loader {

// A part of a boot: an item, or a group of them. Others can wait for it before it starts.
class ALoadPartDefinition : public Data::AUniqueDefinition {
public:
    // Prepares it for a boot, or for another attempt, in which what has loaded or still loads is kept.
    virtual void Initialize() { Prepare(); }
    // Its part in the boot ends, wherever it stands.
    virtual void Terminate();

    // Asked again while it loads, or afterwards, it gives the load that there is.
    Engine::Task<> Load();
    // Done when it is loaded, and fails when that does.
    Engine::Task<> WhenLoaded() const;
    bool IsLoaded() const { return _loaded && _loaded->GetTask().Status() == Engine::TaskStatus::Succeeded; }

protected:
    // False when there is something to keep.
    bool Prepare();
    bool TakesPart() const { return _loaded != nullptr; }
    virtual Engine::Task<> Run() = 0;

private:
    Engine::Task<> RunToEnd();

    std::shared_ptr<Engine::Completion<>> _loaded;
    Engine::Task<> _running;
};

}  // namespace Orvo::Loader
