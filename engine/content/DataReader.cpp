#include "engine/content/DataReader.h"

#include <fmt/format.h>

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/json/JsonSerializer.h"

namespace Engine {

class DataReader::References final : public JsonConverter {
public:
    explicit References(const DataReader& data) : _data(data) {}

    bool CanConvert(const ValueKind& kind, const ClassInfo&) const override { return dynamic_cast<const ReferenceKind*>(&kind); }
    bool CanWrite() override { return false; }
    void Write(JsonWriter&, const ValueKind&, const void*) override {}

    void Read(const JsonReader& reader, const ValueKind& kind, void* reference) override {
        std::string name = reader.Text();
        bool isLocal = name.starts_with('#');
        Object* object = isLocal ? _data.FindLocal(std::string_view(name).substr(1)) : &Assets::Get(name);
        if (!object) reader.Fail(fmt::format("There is no '{}' in this file.", name));
        if (!static_cast<const ReferenceKind&>(kind).TrySetAsset(reference, object)) {
            reader.Fail(fmt::format("'{}' is no {}.", name, Type::NameOf(kind.Class().Info())));
        }
    }

private:
    const DataReader& _data;
};

DataReader::DataReader(std::string id) : _file(std::move(id)) {
    JsonSettings settings;
    settings.form = DataForm::Fields;
    settings.failOnUnknownMembers = true;
    settings.replaceLists = true;
    settings.AddConverter(std::make_shared<References>(*this));
    settings.onError = [this](const JsonProblem& problem) {
        Report(*_target, problem.error.what());
        return true;
    };
    _serializer = std::make_unique<JsonSerializer>(std::move(settings));
}

DataReader::~DataReader() = default;

void DataReader::Read(const Json& data, Object& into) {
    _target = &into;
    try {
        _serializer->PopulateTree(data, into);
    } catch (const std::exception& error) {
        Report(into, error.what());
    }
}

void DataReader::Report(const Object& object, std::string_view what) const {
    if (what.starts_with("[json.")) what.remove_prefix(what.find("] ") + 2);
    std::string place = PlaceOf(object);
    Log::Error(fmt::format("{}.json{}{}: {}", _file, place.empty() ? "" : ", ", place, what), &object);
}

}  // namespace Engine
