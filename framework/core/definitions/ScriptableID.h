#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::DataStructures {

// An asset that is nothing but itself: each kind derives its own class, and each asset of it is one key.
class ScriptableID : public Engine::DataSheet {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>&) {}

protected:
    ScriptableID() = default;
};

template <class T>
class ScriptableIDCollection : public Core::EnhancedDataSheet {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Field<&ScriptableIDCollection::_collection>();
    }
    const std::vector<Engine::Ref<T>>& Collection() const { return _collection; }

private:
    std::vector<Engine::Ref<T>> _collection;
};

}  // namespace Orvo::DataStructures
