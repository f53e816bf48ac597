#pragma once

#include <any>

#include "engine/objects/DataSheet.h"
#include "engine/objects/Ref.h"

namespace Entities::Level {

// The key of a value that a run passes to the window at its end.
class AfterLevelDataKey : public Engine::DataSheet {};

struct AfterLevelDataBag {
    template <class T>
    void Set(AfterLevelDataKey* key, T value) {
        if (key) _values[key] = std::move(value);
    }
    void Remove(AfterLevelDataKey* key) { _values.erase(key); }
    bool Has(AfterLevelDataKey* key) const { return key && _values.contains(key); }
    // Returns the value for this key. Returns null if there is no value or if it has another type.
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
