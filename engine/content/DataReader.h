#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/json/Json.h"
#include "engine/objects/Object.h"

namespace Engine {

// Implemented by objects that can't be used if any part of their data is unreadable. Other objects are used without that part.
class INeedsAllData {
public:
    virtual ~INeedsAllData() = default;
    virtual void OnUnreadable(const std::string& mistake) = 0;
};

// Reads designers' data into an object. A reference is the ID of an asset, or begins with "#" and refers to an object of the same file. Mistakes are
// logged with the path of their field, and the other fields are read.
class DataReader {
public:
    explicit DataReader(std::string id);
    virtual ~DataReader();

    void Read(const Json& data, Object& into);

    // Converters that check some kinds of values while they are read, and throw if a value is wrong.
    static inline std::vector<std::shared_ptr<JsonConverter>> Checks;
    // Called after each field was read, for checks that compare it with other data. `location` names the file and, in a scene or template, the component.
    static inline std::function<void(const std::string& location, const JsonReader& value, const TypeMember& field)> OnField;

protected:
    virtual Object* FindLocal(std::string_view name) const { return nullptr; }
    virtual std::string LocationInFile(const Object& object) const { return ""; }
    void Report(const Object& object, std::string_view mistake) const;
    std::string LocationOf(const Object& object) const;

private:
    class References;

    std::string _file;
    std::unique_ptr<JsonSerializer> _serializer;
    Object* _target = nullptr;
};

// Returns a hint such as " Did you mean 'data/enemies/mole'?" for an unknown ID, or an empty string if no asset has a similar ID.
std::string DidYouMeanAsset(const std::string& id);

}  // namespace Engine
