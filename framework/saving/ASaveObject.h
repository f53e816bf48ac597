#pragma once

#include "engine/callbacks/Action.h"

namespace Orvo::Saving {

class AJsonDocDataStorage;

// Base of all objects that are the content of one save file.
class ASaveObject : public Engine::Tracked {
public:
    using SavedCallback = Engine::Action<ASaveObject&>;

    // Write the object to its save file. Return false if no storage contains the object.
    bool Save();
    bool SaveAsync(SavedCallback callback = {});

    // Sets all saved members to their default values.
    virtual void WriteDefaults() = 0;
    virtual void OnInitialized() {}
    virtual void OnLoaded() {}

private:
    friend class AJsonDocDataStorage;
    Engine::Ref<AJsonDocDataStorage> _storage;
};

}  // namespace Orvo::Saving
