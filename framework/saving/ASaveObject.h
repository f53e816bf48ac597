#pragma once

#include "engine/callbacks/Action.h"

namespace Orvo::Saving {

class AJsonDocDataStorage;

// The root of what one save file holds. It knows its storage only as whoever saves it when asked.
class ASaveObject : public Engine::Tracked {
public:
    using SavedCallback = Engine::Action<ASaveObject&>;

    // False when it belongs to no storage.
    bool Save();
    bool SaveAsync(SavedCallback callback = {});

    // Puts every saved member to its default.
    virtual void WriteDefaults() = 0;
    virtual void OnInitialized() {}
    virtual void OnLoaded() {}

private:
    friend class AJsonDocDataStorage;
    Engine::Ref<AJsonDocDataStorage> _storage;
};

}  // namespace Orvo::Saving
