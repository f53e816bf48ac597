#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::DataStructures {

// A data sheet that is only used as a key. Each kind of key is a derived class, and each data sheet of it is one key.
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
