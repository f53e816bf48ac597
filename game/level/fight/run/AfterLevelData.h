#pragma once

#include <any>

#include "engine/objects/DataSheet.h"
#include "engine/objects/Ref.h"

namespace Entities::Level {

// Names something that a run leaves for the window after it.
class AfterLevelDataKey : public Engine::DataSheet {};

struct AfterLevelDataBag {
    template <class T>
    void Set(AfterLevelDataKey* key, T value) {
        if (key) _values[key] = std::move(value);
    }
    void Remove(AfterLevelDataKey* key) { _values.erase(key); }
    bool Has(AfterLevelDataKey* key) const { return key && _values.contains(key); }
    // None for nothing, and for a value of another kind.
    template <class T>
    const T* TryGet(AfterLevelDataKey* key) const {
        auto entry = _values.find(key);
        return entry == _values.end() ? nullptr : std::any_cast<T>(&entry->second);
    }
    void Clear() { _values.clear(); }

private:
    std::unordered_map<Engine::Ref<AfterLevelDataKey>, std::any> _values;
};

}  // namespace Entities::Level
