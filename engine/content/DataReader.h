#pragma once

#include <memory>
#include <vector>

#include "engine/json/Json.h"
#include "engine/objects/Object.h"

namespace Engine {

class JsonConverter;
class JsonSerializer;

// Reads designers' data into an object. A reference in it is the id of an asset, or begins with "#" and is looked up among
// the objects of the same file. What is wrong is logged with its place, and the rest is read.
class DataReader {
public:
    explicit DataReader(std::string id);
    virtual ~DataReader();

    void Read(const Json& data, Object& into);

    // Look at some kinds of values more closely while they are read, and fail where something is wrong with them.
    static inline std::vector<std::shared_ptr<JsonConverter>> Checks;

protected:
    virtual Object* FindLocal(std::string_view name) const { return nullptr; }
    virtual std::string PlaceOf(const Object& object) const { return ""; }
    void Report(const Object& object, std::string_view what) const;

private:
    class References;

    std::string _file;
    std::unique_ptr<JsonSerializer> _serializer;
    Object* _target = nullptr;
};

// " Did you mean 'data/enemies/mole'?" for what is no asset, where there is one like it.
std::string DidYouMeanAsset(const std::string& id);

}  // namespace Engine
