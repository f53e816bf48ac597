#pragma once

#include <tsl/ordered_map.h>

namespace Orvo::Utils {

// A table that designers fill, in their order. In data it is an object: "colors": {"Gold": "#ffd700"}.
template <class TKey, class TValue>
class SerializableDictionary : public tsl::ordered_map<TKey, TValue> {
public:
    using tsl::ordered_map<TKey, TValue>::ordered_map;

    // None for a key that isn't there, where at() throws.
    const TValue* TryGetValue(const TKey& key) const {
        auto found = this->find(key);
        return found == this->end() ? nullptr : &found->second;
    }

    // Forgets the entries whose key is none, or an object that has been destroyed.
    void ClearNullKeys() {
        for (auto entry = this->begin(); entry != this->end();) entry = entry->first == nullptr ? this->erase(entry) : std::next(entry);
    }
};

}  // namespace Orvo::Utils
