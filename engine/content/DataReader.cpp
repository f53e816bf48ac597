/*
 * Fills objects from parsed JSON with a JsonSerializer that the constructor sets up once for the
 * reader. A converter resolves references: names with "#" go to the virtual FindLocal, others to
 * Assets. Errors during reading reach the onError callback, which logs them with the object's
 * location and lets reading go on. The callbacks find the current object in _target, so Read sets
 * it before the serializer starts.
 */
#include "engine/content/DataReader.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/json/JsonSerializer.h"
#include "engine/json/NullEntryError.h"
#include "engine/types/DidYouMean.h"

namespace Engine {

// Suggests files in the same folder and files with the same name in other folders, because usually only the name or only the folder is misspelt.
std::string DidYouMeanAsset(const std::string& id) {
    std::filesystem::path path(id);
    std::vector<std::string> inSameFolder, namesakes;
    for (const std::filesystem::path& file : ContentFiles::In(Content::Root())) {
        // Turns a path into an ID: "enemies/mole.json" below the root becomes "enemies/mole".
        std::filesystem::path other = file.lexically_relative(Content::Root()).replace_extension();
        if (other.parent_path() == path.parent_path()) inSameFolder.push_back(other.generic_string());
        if (other.filename() == path.filename()) namesakes.push_back(other.generic_string());
    }
    std::string correctedName = DidYouMean(id, inSameFolder);
    // A correction within the folder comes first. Otherwise one to four namesakes are listed:
    // 'a/mole' and 'b/mole' give " Did you mean 'a/mole' or 'b/mole'?". Five or more give no hint.
    if (!correctedName.empty() || namesakes.empty() || namesakes.size() > 4) return correctedName;
    std::ranges::sort(namesakes);
    return fmt::format(" Did you mean '{}'?", fmt::join(namesakes, "' or '"));
}

static const Type* TypeOfSheet(const std::string& id) {
    try {
        return Type::Find(Content::Read(id).value("$type", ""));
    } catch (const std::exception&) {
        return nullptr;  // the error is reported when the asset is loaded
    }
}

// Suggests an asset of the wanted class with the same name in another folder, because files that belong together usually have the same name.
static std::string DidYouMeanNamesake(const std::string& id, const Type* wantedType) {
    std::vector<std::string> namesakes;
    for (const std::string& other : Content::IdsIn("")) {
        // The names are compared first, so that only namesakes are read to find their type.
        // Without a wanted type there is nothing to compare, and the result is empty.
        if (!wantedType || std::filesystem::path(other).filename() != std::filesystem::path(id).filename()) continue;
        const Type* type = TypeOfSheet(other);
        if (type && type->DerivesFrom(*wantedType)) namesakes.push_back(other);
    }
    std::ranges::sort(namesakes);
    return namesakes.empty() ? "" : fmt::format(" Did you mean '{}'?", fmt::join(namesakes, "' or '"));
}

// Belongs to the serializer of the DataReader that it refers to. It calls FindLocal only while
// data are read, when the derived reader is complete, although the base constructor creates the
// converter.
class DataReader::References final : public JsonConverter {
public:
    explicit References(const DataReader& data) : _data(data) {}

    bool CanConvert(const ValueKind& kind, const ClassInfo&) const override { return dynamic_cast<const ReferenceKind*>(&kind); }
    bool CanWrite() override { return false; }
    void Write(JsonWriter&, const ValueKind&, const void*) override {}

    void Read(const JsonReader& reader, const ValueKind& kind, void* reference) override {
        std::string name = reader.Text();
        bool isLocal = name.starts_with('#');
        // "#Panel/Title" is looked up as "Panel/Title". GetAsset throws instead of returning null,
        // so the check for null below concerns only local names.
        Object* object = isLocal ? _data.FindLocal(std::string_view(name).substr(1)) : &GetAsset(name);
        if (!object) reader.Fail(fmt::format("There is no '{}' in this file.", name));
        // Fails if the object doesn't have the class of the field. Only assets get a hint, because
        // DidYouMeanNamesake searches asset IDs, not objects of this file.
        if (!static_cast<const ReferenceKind&>(kind).TrySetAsset(reference, object)) {
            const std::type_info& wantedType = kind.Class().Info();
            reader.Fail(
                fmt::format("'{}' is no {}.{}", name, Type::NameOf(wantedType), isLocal ? "" : DidYouMeanNamesake(name, Type::Find(wantedType))));
        }
    }

private:
    static Object& GetAsset(const std::string& name) {
        try {
            return Assets::Get(name);
        } catch (const std::exception& error) {
            // If the asset exists, the error is about its content, and a hint about the spelling
            // would mislead.
            if (Assets::Exists(name)) throw;
            throw std::runtime_error(fmt::format("{}.{}", error.what(), DidYouMeanAsset(name)));
        }
    }

    const DataReader& _data;
};

DataReader::DataReader(std::string id) : _file(std::move(id)) {
    JsonSettings settings;
    settings.form = DataForm::Fields;
    settings.failOnUnknownMembers = true;
    settings.replaceLists = true;
    settings.AddConverter(std::make_shared<References>(*this));
    // The list is copied here, so a check that is added later affects only readers constructed
    // after it.
    for (const auto& checked : Checks) settings.AddConverter(checked);
    settings.onError = [this](const JsonProblem& problem) {
        std::string message = problem.error.what();
        bool hasPath = problem.path.empty() || dynamic_cast<const JsonError*>(&problem.error);
        // "Too big" at levels[1] becomes "Too big. Path 'levels[1]'." A JsonError is left as it
        // is, and a message that ends with "." or "?" gets no second point.
        if (!hasPath) message += fmt::format("{} Path '{}'.", message.ends_with('.') || message.ends_with('?') ? "" : ".", problem.path);
        Report(*_target, message);
        // Unknown members and null entries are logged, but don't make an INeedsAllData object
        // unusable.
        bool isHarmless = dynamic_cast<const UnknownMemberError*>(&problem.error) || dynamic_cast<const NullEntryError*>(&problem.error);
        auto* strict = As<INeedsAllData>(_target);
        if (strict && !isHarmless) strict->OnUnreadable(fmt::format("{}.json: {}", _file, message));
        return true;
    };
    // OnField must be set before the reader is constructed, or this reader never calls it.
    if (OnField) settings.onField = [this](const JsonReader& value, const TypeMember& field) { OnField(LocationOf(*_target), value, field); };
    _serializer = std::make_unique<JsonSerializer>(std::move(settings));
}

DataReader::~DataReader() = default;

void DataReader::Read(const Json& data, Object& into) {
    _target = &into;
    try {
        _serializer->PopulateTree(data, into);
    } catch (const std::exception& error) {
        // Catches what the serializer throws despite onError, so that one object's data can't stop
        // the caller.
        Report(into, error.what());
    }
}

void DataReader::Report(const Object& object, std::string_view mistake) const {
    // Removes the JSON library's prefix: "[json.exception.type_error.302] type must be string" is
    // logged as "type must be string".
    if (mistake.starts_with("[json.")) mistake.remove_prefix(mistake.find("] ") + 2);
    Log::Error(fmt::format("{}: {}", LocationOf(object), mistake), &object);
}

std::string DataReader::LocationOf(const Object& object) const {
    std::string location = LocationInFile(object);
    return fmt::format("{}.json{}{}", _file, location.empty() ? "" : ", ", location);
}

}  // namespace Engine
