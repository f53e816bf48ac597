/*
 * Turns keys into loaded assets and keeps a table of them by ID. A fetch resolves the key, finds
 * or adds the record, and reads the file into a data sheet or a template if the record has no
 * object yet. The records only refer to the objects: DataSheet takes over the sheets, and the
 * World the templates. UnloadUnused goes by the number of users that share a record, so operations
 * and instances hold the record, while bare references need isKept.
 */
#include "engine/content/Assets.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/AssetCatalogue.h"
#include "engine/content/AssetLoading.h"
#include "engine/content/Content.h"
#include "engine/content/ObjectReader.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/World.h"
#include "engine/types/DidYouMean.h"
#include "engine/types/Type.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

// An object created by InstantiateAsync, and the asset that it was created from.
struct Instance {
    Ref<StageObject> object;
    std::shared_ptr<Asset> original;
};

struct Table {
    std::unordered_map<std::string, std::shared_ptr<Asset>> assets;
    std::vector<Instance> instances;
};
Table table;

std::map<std::string, Assets::Reader>& Formats() {
    static std::map<std::string, Assets::Reader> formats;
    return formats;
}

// Returns the ID for an ID or a GUID, or an empty string if there is no such asset.
std::string Identify(std::string_view key) {
    std::string id(key);
    // The table comes first, which saves a search for the file. A key is tried as a GUID only if
    // it is no ID.
    if (table.assets.contains(id) || !Content::Find(id).empty()) return id;
    return AssetCatalogue::Current().IdOfGuid(key);
}

// Exists while an asset is being loaded. Loads can be nested, because assets refer to others. The hooks of data sheets are called after the outermost
// load has finished.
class Loading {
public:
    explicit Loading(Asset& asset) : _asset(asset) {
        _asset.isLoading = true;
        ++Depth;
    }
    ~Loading() {
        _asset.isLoading = false;
        // If sheet A refers to B, Depth rises to 2 and is back at 1 when B is done, so nothing is
        // adopted yet. At 0 both are, B first, because a sheet is queued after its fields were
        // read. The list is emptied beforehand, so that a load started during Adopt can't change
        // it while it is walked.
        if (--Depth > 0) return;
        for (std::unique_ptr<DataSheet>& sheet : std::exchange(Asleep, {})) {
            // Copied before the call, because arguments are evaluated in no fixed order and the
            // sheet might already be moved.
            std::string name = sheet->Name();
            DataSheet::Adopt(std::move(sheet), std::move(name));
        }
    }
    static void WakeLater(std::unique_ptr<DataSheet> sheet) { Asleep.push_back(std::move(sheet)); }

private:
    Asset& _asset;
    static inline int Depth = 0;
    static inline std::vector<std::unique_ptr<DataSheet>> Asleep;
};

void Load(Asset& asset, std::unique_ptr<DataSheet> sheet, const Json* data) {
    sheet->SetName(fs::path(asset.id).filename());
    // Set before the fields are read, so that sheets can refer to each other: a nested fetch of
    // this asset gets the object, though it is still incomplete.
    asset.object = sheet.get();
    if (data) DataReader(asset.id).Read(*data, *sheet);
    Loading::WakeLater(std::move(sheet));
}

void LoadSheet(Asset& asset, const Json& data) {
    std::string name = data["$type"].get<std::string>();
    const Type* type = Type::Find(name);
    std::unique_ptr<DataSheet> sheet = type ? type->New<DataSheet>() : nullptr;
    if (!sheet) {
        std::string remedy = type ? " It is abstract, or no data sheet." : DidYouMeanType(name);
        throw std::runtime_error(fmt::format("{}.json: There is no data sheet '{}'.{}", asset.id, name, remedy));
    }
    Load(asset, std::move(sheet), &data);
}

void LoadTemplate(Asset& asset, const Json& data) {
    ObjectReader reader(asset.id);
    std::unique_ptr<StageObject> object = reader.Create(data, fs::path(asset.id).filename());
    // From here on, a fetch finds the object although parts of it are still unread; GetTemplate
    // refuses it until isLoading is false. If reading throws, the unique_ptr destroys the object,
    // and the next fetch starts anew.
    asset.object = object.get();
    while (reader.ReadNext()) {
    }
    World::Current().templates.push_back(std::move(object));
}

void Load(Asset& asset, const Json& data) { data.contains("$type") ? LoadSheet(asset, data) : LoadTemplate(asset, data); }

void Load(Asset& asset) {
    fs::path file = Content::Find(asset.id);
    if (file.extension() == ".json") return Load(asset, Content::Read(asset.id));
    auto format = Formats().find(file.extension());
    if (format == Formats().end()) throw std::runtime_error(fmt::format("No asset can be made of {}", file.string()));
    Load(asset, format->second(file), nullptr);
}

}  // namespace

std::shared_ptr<Asset> FetchAsset(std::string_view key, const Json* data) {
    std::string id = Identify(key);
    if (id.empty()) {
        std::string reason = MissingAssets::Reason ? MissingAssets::Reason() : "";
        throw std::runtime_error(fmt::format("There is no asset '{}' in {}{}", key, Content::Root().string(), reason));
    }
    std::shared_ptr<Asset>& place = table.assets[id];
    if (!place) place = std::make_shared<Asset>(Asset{id});
    // This second reference keeps UnloadUnused from removing the record while it is being loaded.
    std::shared_ptr<Asset> asset = place;
    if (asset->object) return asset;

    // Reached only if the asset is needed again before its object exists, for example by a
    // template whose creation requires itself.
    if (asset->isLoading) throw std::runtime_error(fmt::format("'{}' contains itself", key));
    Loading loading(*asset);
    data ? Load(*asset, *data) : Load(*asset);
    return asset;
}

std::shared_ptr<Asset> FetchWholeAsset(std::string_view key) {
    std::shared_ptr<Asset> asset = FetchAsset(key);
    auto* object = As<StageObject>(asset->object);
    if (object && !std::exchange(asset->isChecked, true)) CheckNeededFields(*object, asset->id);
    return asset;
}

bool Assets::Exists(std::string_view key) { return !key.empty() && !Identify(key).empty(); }

std::string IdOfAsset(const Object* asset) {
    // A record whose load failed has no object, so a search for null could find it.
    if (!asset) return "";
    auto found = std::ranges::find_if(table.assets, [&](const auto& each) { return each.second->object.Get() == asset; });
    return found == table.assets.end() ? "" : found->second->id;
}

Object* Assets::FindLoaded(std::string_view key) {
    auto found = table.assets.find(std::string(key));
    if (found == table.assets.end() && !key.empty()) found = table.assets.find(Identify(key));
    return found != table.assets.end() ? found->second->object.Get() : nullptr;
}

Object& Assets::Get(std::string_view key) {
    std::shared_ptr<Asset> asset = FetchWholeAsset(key);
    // The caller gets a bare reference, which doesn't count as a use, so this flag makes
    // UnloadUnused pass over the asset. UnloadAllAssets destroys it all the same.
    asset->isKept = true;
    return *asset->object;
}

const StageObject& Assets::GetTemplate(std::string_view key) {
    std::shared_ptr<Asset> asset = FetchAsset(key);
    auto* object = As<StageObject>(asset->object);
    if (!object) throw std::runtime_error(fmt::format("'{}' is no template", key));
    if (asset->isLoading) throw std::runtime_error(fmt::format("'{}' contains itself", key));
    return *object;
}

Object* Assets::TryGet(std::string_view key) {
    try {
        return &Get(key);
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return nullptr;
    }
}

LoadHandle Assets::Start(std::vector<std::string> keys) {
    auto operation = std::make_shared<LoadOperation>(std::move(keys));
    operation->Start();
    return LoadHandle(std::move(operation));
}

std::vector<std::string> Assets::WithLabel(std::string_view label) { return AssetCatalogue::Current().IdsWithLabel(label); }

void Assets::AddFormat(std::string extension, Reader read) { Formats()[std::move(extension)] = std::move(read); }

void Assets::Forget() {
    // Instances are forgotten as well, so ReleaseInstance returns false for objects created
    // before.
    table = {};
    AssetCatalogue::Forget();
}

namespace {

class InstantiateOperation final : public LoadOperation {
public:
    InstantiateOperation(std::string_view key, StageObject* parent) : LoadOperation({std::string(key)}), _parent(parent) {}
    std::vector<Object*> Results() const override { return {_instance.Get()}; }

private:
    void Finish() override {
        // WasSet tells a parent that was destroyed during the load from one that was never given.
        // In the first case no object is created, and the result is null.
        if (_parent.WasSet() && !_parent) return;
        auto* original = As<StageObject>(_assets.front()->object);
        if (!original) throw std::runtime_error(fmt::format("'{}' is no template", _assets.front()->id));
        _instance = &Instantiate(*original, _parent.Get());
        // This share of the record keeps the template loaded even after the handle is released.
        table.instances.push_back({_instance, _assets.front()});
    }

    Ref<StageObject> _parent;
    Ref<StageObject> _instance;
};

}  // namespace

AssetHandle<StageObject> Assets::InstantiateAsync(std::string_view key, StageObject* parent) {
    auto operation = std::make_shared<InstantiateOperation>(key, parent);
    operation->Start();
    return AssetHandle<StageObject>(LoadHandle(std::move(operation)));
}

bool Assets::ReleaseInstance(StageObject& instance) {
    bool isFromTable = std::erase_if(table.instances, [&](const Instance& instanceOfTable) { return instanceOfTable.object == &instance; }) > 0;
    if (isFromTable) Destroy(&instance);
    return isFromTable;
}

void Assets::UnloadUnused() {
    // Goes first, because entries of destroyed instances still count as uses. With one such entry
    // and no handle, the use count is 2; without the entry it is 1, the table's own, and the
    // template can go.
    std::erase_if(table.instances, [](const Instance& instance) { return !instance.object; });
    std::vector<Ref<Object>> unused;
    std::erase_if(table.assets, [&](const auto& entry) {
        const std::shared_ptr<Asset>& asset = entry.second;
        if (asset->isKept || asset.use_count() > 1) return false;
        unused.push_back(asset->object);
        return true;
    });
    // Destroyed only now, so that code that runs on destruction doesn't meet a table that is being
    // changed.
    for (const Ref<Object>& object : unused) DestroyNow(object.Get());
}

void UnloadAllAssets() {
    table.instances.clear();
    for (const auto& [id, asset] : std::exchange(table.assets, {})) DestroyNow(asset->object.Get());
}

}  // namespace Engine
