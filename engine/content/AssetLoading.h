#pragma once

#include "engine/callbacks/Listeners.h"
#include "engine/content/Assets.h"
#include "engine/json/Json.h"

namespace Engine {

// A loaded asset. All its users share this record. If only the table of assets refers to it, the asset can be unloaded.
struct Asset {
    std::string id;
    Ref<Object> object;
    bool isLoading = false;
    bool isChecked = false;  // see FetchWholeAsset
    bool isKept = false;     // stays loaded until the program ends
};

// Explains why an asset can't be found, for example because its asset pack is still being downloaded. Set by the code that downloads packs.
namespace MissingAssets {

inline std::function<std::string()> Reason;

}  // namespace MissingAssets

// Returns the asset, and loads it if necessary. If data isn't null, it is used as the content of the asset's file. Throws if the asset can't be
// loaded.
std::shared_ptr<Asset> FetchAsset(std::string_view key, const Json* data = nullptr);

// Returns the asset for a use of its own, not as a part of another template. At the first call, logs an error for each needed field that isn't set.
std::shared_ptr<Asset> FetchWholeAsset(std::string_view key);

// Destroys all loaded assets. The next use of an asset loads it again.
void UnloadAllAssets();

// Returns the ID under which a save refers to the asset, or an empty string if it isn't from content/.
std::string IdOfAsset(const Object* asset);

// Loads the templates that the object in this JSON data consists of, the innermost first. The work is spread over several frames.
Task<> LoadTemplatesOf(const Json& object);

// Loads assets one after another, and keeps them loaded while it exists.
class LoadOperation : public std::enable_shared_from_this<LoadOperation> {
public:
    explicit LoadOperation(std::vector<std::string> keys) : _keys(std::move(keys)) {}
    virtual ~LoadOperation() = default;

    // Loads the assets over the next frames. If all are already in memory, finishes immediately.
    void Start();
    void LoadNext();

    LoadStatus Status() const;
    bool IsDone() const { return _completion.IsDone(); }
    float Progress() const;
    virtual std::vector<Object*> Results() const;
    Task<> GetTask() const { return _completion.GetTask(); }

    void AddListener(LoadHandle::Listener listener);

protected:
    // Called once, after all assets were loaded.
    virtual void Finish() {}

    std::vector<std::shared_ptr<Asset>> _assets;

private:
    static Task<> Run(std::shared_ptr<LoadOperation> self);
    void Complete(std::exception_ptr error);

    std::vector<std::string> _keys;
    Completion<> _completion;
    Listeners<LoadHandle::Listener> _listeners;
};

// The time that loading may take in each frame: 2.5 ms, multiplied by the number, but 6 ms at most, because the last asset usually takes longer than the rest
// of that time. Low allows as much as BelowNormal.
enum class LoadPriority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 };

// Limits the time that is spent on loading in each frame.
namespace LoadingTime {

// Returns true if this part of the frame's time (0 to 1) is spent. The time starts at the first call in each frame.
bool IsSpent(double part = 1);
// Waits for the next frame if this part of the time is spent. Before loaded objects are used for the first time, pass a quarter, because that takes
// long, too.
Task<> WaitIfSpent(double part = 1);
// Lets loads wait for the next frame, because other work has taken the time of this one. A load waits for one frame at most, even if this is called in
// each frame.
void SpendAll();
inline LoadPriority Priority = LoadPriority::Normal;

}  // namespace LoadingTime

}  // namespace Engine
