#pragma once

#include <optional>

#include "framework/saving/DirtyFlag.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/saving/variables/IPersistentVariable.h"

namespace Orvo::Saving {

// What owns an entry in a data-container file: a persistent variable.
class IPersistentDataContainer : public IDirtyFlag, public IPersistentVariable {
public:
    // Told of each rise of the flag, and when it is cleared, with the flag before.
    Engine::Listeners<Engine::Action<IPersistentDataContainer&, DirtyFlag>> OnDirtyChangeEvent;

    // The value's text, as it stands in the file. None, with a word in the log, when it can't be written.
    virtual std::optional<std::string> TrySerializeData() = 0;
    // Takes a value from elsewhere, such as the cloud, and marks it with the flag. What can't be read of it stays as it was.
    virtual SaveRead TryLoadDataFromExternalString(std::string_view data, DirtyFlag flag) = 0;
    // The file has nothing of it any more, so it has its default again.
    virtual void StartAnew() = 0;
};

}  // namespace Orvo::Saving
