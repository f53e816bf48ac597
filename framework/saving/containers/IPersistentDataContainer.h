#pragma once

#include <optional>

#include "framework/saving/DirtyFlag.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/saving/variables/IPersistentVariable.h"

namespace Orvo::Saving {

// The owner of an entry in a data-container file, usually a persistent variable.
class IPersistentDataContainer : public IDirtyFlag, public IPersistentVariable {
public:
    // Called with the previous flag when the flag increases or is reset.
    Engine::Listeners<Engine::Action<IPersistentDataContainer&, DirtyFlag>> OnDirtyChangeEvent;

    // Returns the text for the file. If the value can't be serialized, logs an error and returns nullopt.
    virtual std::optional<std::string> TrySerializeData() = 0;
    // Reads the value from another save, such as the one from the cloud, and sets the dirty flag. Members that can't be read keep their current
    // values.
    virtual SaveRead TryLoadDataFromExternalString(std::string_view data, DirtyFlag flag) = 0;
    // Resets the value to its default, after the file was cleared.
    virtual void StartOver() = 0;
};

}  // namespace Orvo::Saving
