#pragma once

#include <tsl/ordered_map.h>

namespace Orvo::Utils {

// A map that designers fill. It keeps the order in which they listed the entries. In data it is a JSON object: "colors": {"Gold": "#ffd700"}.
template <class TKey, class TValue>
class SerializableDictionary : public tsl::ordered_map<TKey, TValue> {
public:
    using tsl::ordered_map<TKey, TValue>::ordered_map;

    // Returns a pointer to the value of the key, or null if the key isn't found.
    const TValue* TryGetValue(const TKey& key) const {
        auto found = this->find(key);
        return found == this->end() ? nullptr : &found->second;
    }

    // Removes the entries whose key is null or a destroyed object.
    void ClearNullKeys() {
        for (auto entry = this->begin(); entry != this->end();) entry = entry->first == nullptr ? this->erase(entry) : std::next(entry);
    }
};

}  // namespace Orvo::Utils
