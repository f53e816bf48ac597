#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/json/Json.h"
#include "engine/objects/Ref.h"

namespace Engine {

class ClassInfo;
class JsonWriter;

// Keeps the members of a text that the class of the read object doesn't have, so that the same object is written with them again. An older
// version of the game thus preserves what a newer one has saved.
// The members belong to the object in memory and not to its place in the text. So only an object of a Tracked class keeps them, and a copy
// of it doesn't: an element that a list holds by value is moved into the list after it was read, and loses them.
// Main thread only.
class UnknownMembers {
public:
    void Keep(const ClassInfo& type, void* object, const std::string& name, const Json& value);
    // Deletes the members that are kept for an object. Must be called before the object is read again or reset to its defaults.
    void Forget(const Tracked& object);
    void Forget(const ClassInfo& type, void* object);
    // Keeps the members of `from` for `to`, too. Replaces those that were kept for `to`.
    void Copy(const Tracked& from, const Tracked& to);
    // Returns the members that are kept for an object as JSON text, or an empty string if there are none.
    std::string TextOf(const Tracked& object) const;
    void Write(JsonWriter& writer, const ClassInfo& type, const void* object) const;

private:
    struct Member {
        std::string name;
        std::shared_ptr<const Json> value;
    };
    void RemoveEnded();

    std::unordered_map<ObjectId, std::vector<Member>> _members;
    std::size_t _sweepAt = 64;  // when this number of objects is reached, the entries of destroyed objects are removed
};

}  // namespace Engine
