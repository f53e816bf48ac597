#pragma once

#include <map>

#include "engine/content/DataReader.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// Makes the objects that a file describes: first all of them and then their fields, so that any may refer to any other.
class ObjectReader final : public DataReader {
public:
    using DataReader::DataReader;

    // The object with all under it, whose fields are still to be read. The data must stay until they are. The name is for
    // one that has none of its own.
    std::unique_ptr<StageObject> Create(const Json& data, std::string name = "Object");
    // Reads the fields of one component more, or answers that there is none left.
    bool ReadNext();
    float Progress() const;  // below 1, since the objects are still to be woken

private:
    struct Unread {
        Component* component;
        const Json* data;
    };

    std::unique_ptr<StageObject> New(const Json& data, std::string name) const;
    void ReadObject(StageObject& object, const Json& data);
    void ReadMember(StageObject& object, std::string_view name, const Json& data);
    void ReadComponents(StageObject& object, const Json& list);
    void ReadChildren(StageObject& object, const Json& list);

    Object* FindLocal(std::string_view name) const override;
    std::string PlaceOf(const Object& object) const override;

    std::vector<StageObject*> _roots;
    std::map<std::string, Object*, std::less<>> _named;
    std::vector<Unread> _unread;
    std::size_t _read = 0;
};

}  // namespace Engine
