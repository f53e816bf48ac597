#pragma once

#include "engine/callbacks/Listeners.h"
#include "engine/content/Assets.h"
#include "engine/json/Json.h"

namespace Engine {

// An asset in memory. Whoever uses it shares this record; when only the table of assets still does, the asset may go.
struct Asset {
    std::string id;
    Ref<Object> object;
    bool isLoading = false;
    bool isKept = false;  // until the program ends
};

// Says what else is known of an asset that isn't there, such as that its pack is still on its way. Set by whoever brings packs.
struct MissingAssets {
    static inline std::function<std::string()> Reason;
};

// Finds the asset among those in memory or loads it now, from what somebody has read of its file or else from that; throws when it can't be had.
std::shared_ptr<Asset> FetchAsset(std::string_view key, const Json* data = nullptr);

// By which a save can name it; empty for what didn't come from content/.
std::string IdOfAsset(const Object* asset);

// Loads the templates of which a described object is made, the innermost first, so that it takes no frame much of its time.
Task<> LoadTemplatesOf(const Json& object);

// Loads assets one after another and holds them afterwards.
class LoadOperation : public std::enable_shared_from_this<LoadOperation> {
public:
    explicit LoadOperation(std::vector<std::string> keys) : _keys(std::move(keys)) {}
    virtual ~LoadOperation() = default;

    // Goes on over the next frames, unless all is in memory already.
    void Start();
    void LoadNext();

    LoadStatus Status() const;
    bool IsDone() const { return _completion.IsDone(); }
    float Progress() const;
    virtual std::vector<Object*> Results() const;
    Task<> GetTask() const { return _completion.GetTask(); }

    void AddListener(LoadHandle::Listener listener);
    void RemoveListener(const LoadHandle::Listener& listener) { _listeners.Remove(listener); }

protected:
    // Runs once, when every asset is there.
    virtual void Finish() {}

    std::vector<std::shared_ptr<Asset>> _assets;

private:
    static Task<> Run(std::shared_ptr<LoadOperation> self);
    void Settle(std::exception_ptr error);

    std::vector<std::string> _keys;
    Completion<> _completion;
    Listeners<LoadHandle::Listener> _listeners;
};

// How much of each frame loading may take from the game.
enum class LoadPriority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 };

// Loading shares the frame with the game: it stops for this frame once a few milliseconds are spent.
class LoadingTime {
public:
    static bool IsSpent();
    static inline LoadPriority Priority = LoadPriority::Normal;
};

}  // namespace Engine
