#pragma once

#include <map>

#include "engine/content/DataReader.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// Creates the objects that a file describes. All objects are created before their fields are read, so that they can refer to each other.
class ObjectReader final : public DataReader {
public:
    using DataReader::DataReader;

    // Creates an object and its descendants without reading their fields. data must exist until ReadNext returns false. name is used if the object
    // has no name of its own.
    std::unique_ptr<StageObject> Create(const Json& data, std::string name = "Object");
    // Reads the fields of the next component. Returns false if there are none left.
    bool ReadNext();
    float Progress() const;  // always below 1, because the objects must still be activated

private:
    struct Unread {
        Component* component;
        const Json* data;
    };

    std::unique_ptr<StageObject> New(const Json& data, std::string name) const;
    void ReadObject(StageObject& object, const Json& data);
    void ReadMember(StageObject& object, std::string_view name, const Json& data);
    bool IsNullEntry(const StageObject& object, const Json& entry, std::string_view list) const;
    void ReadComponents(StageObject& object, const Json& list);
    void ReadChildren(StageObject& object, const Json& list);

    Object* FindLocal(std::string_view name) const override;
    std::string LocationInFile(const Object& object) const override;

    std::vector<StageObject*> _roots;
    std::map<std::string, Object*, std::less<>> _named;
    std::vector<Unread> _unread;
    std::size_t _readCount = 0;
};

// Logs an error for each component of the object and its descendants that can't work, because designers haven't set a needed field. Call this for the
// objects of a scene and for templates that are used as a whole. A template that is only a part of others may leave such a field to them.
void CheckNeededFields(const StageObject& root, const std::string& file);

}  // namespace Engine
