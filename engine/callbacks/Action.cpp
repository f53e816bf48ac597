/*
 * Compares and hashes actions by what they are bound to.
 */
#include "engine/callbacks/Action.h"

namespace Engine {

bool AnyAction::operator==(const AnyAction& other) const {
    return _call == other._call && _owner == other._owner && _function == other._function && _lambda == other._lambda;
}

// Leaves out _call, which equality does compare. Equal actions still get equal hashes.
std::size_t AnyAction::Hash() const {
    std::size_t hash = std::hash<ObjectId>()(_owner) ^ reinterpret_cast<std::size_t>(_lambda.get());
    for (std::size_t word : _function) hash = hash * 31 + word;
    return hash;
}

}  // namespace Engine
