#pragma once

#include <filesystem>

#include "engine/callbacks/Action.h"
#include "engine/objects/DataSheet.h"
#include "engine/objects/StageObject.h"

namespace Engine {

class LoadOperation;

template <class T>
T* AssetAs(Object* asset);

enum class LoadStatus : std::uint8_t { NotStarted, Running, Done, Failed };

// Keeps assets loaded that are being loaded or have been. When the last copy of the handle is released, the next Assets::UnloadUnused unloads
// them.
class LoadHandle {
public:
    using Listener = Action<LoadHandle>;

    LoadHandle() = default;
    explicit LoadHandle(std::shared_ptr<LoadOperation> operation) : _operation(std::move(operation)) {}

    bool IsValid() const { return _operation != nullptr; }  // until it is released
    LoadStatus Status() const;
    bool IsDone() const;  // or failed
    float Progress() const;
    std::exception_ptr Error() const;
    std::vector<Object*> Results() const;

    // Called once, and at once when it is done already.
    void AddListener(Listener listener) const;
    void RemoveListener(const Listener& listener) const;
    Task<> GetTask() const;
    void WaitUntilDone() const;  // stops the frame meanwhile

    // Assets that are still being loaded are released as soon as they are loaded.
    void Release() { _operation = nullptr; }

    bool operator==(const LoadHandle&) const = default;

private:
    LoadOperation& Operation() const;

    std::shared_ptr<LoadOperation> _operation;
};

// A load may succeed and still bring nothing, when the asset is no T.
template <class T>
class AssetHandle : public LoadHandle {
public:
    AssetHandle() = default;
    explicit AssetHandle(LoadHandle handle) : LoadHandle(std::move(handle)) {}

    T* Result() const;
    std::vector<T*> Results() const;

    // Gives the result, or throws what the load failed with.
    auto operator co_await() const { return Finish(*this).operator co_await(); }

private:
    static Task<T*> Finish(AssetHandle handle) {
        co_await handle.GetTask();
        co_return handle.Result();
    }
};

// The assets loaded from content/: data sheets, and templates as inactive objects. Each exists once, under its ID or the "$guid" in its file.
// Assets that were loaded synchronously, or that other data refer to, stay loaded until the program ends.
class Assets {
public:
    // Returns the asset. If it can't be loaded, logs an error and returns null. If T is a component, returns that of the template.
    template <class T>
    static T* Load(std::string_view key) {
        return AssetAs<T>(TryGet(key));
    }
    template <class T>
    static AssetHandle<T> LoadAsync(std::string_view key) {
        return AssetHandle<T>(Start({std::string(key)}));
    }
    // Every asset whose file names the label among its "$labels".
    template <class T>
    static AssetHandle<T> LoadLabelAsync(std::string_view label) {
        return AssetHandle<T>(Start(WithLabel(label)));
    }

    // The result is the new object, or none if the parent is gone by then. Its template stays in use as long as it lives.
    static AssetHandle<StageObject> InstantiateAsync(std::string_view key, StageObject* parent = nullptr);
    // Destroys an object made that way; false when it is none.
    static bool ReleaseInstance(StageObject& instance);

    static void UnloadUnused();

    static bool Exists(std::string_view key);
    static Object* FindLoaded(std::string_view key);
    static Object& Get(std::string_view key);  // loads it at once, or throws
    static const StageObject& GetTemplate(std::string_view key);

    // How to make an asset of a file that isn't JSON, by its extension, such as ".png".
    using Reader = std::function<std::unique_ptr<DataSheet>(const std::filesystem::path&)>;
    static void AddFormat(std::string extension, Reader read);

    // Leaves everything in memory as it is, but finds it no more.
    static void Forget();

private:
    static Object* TryGet(std::string_view key);
    static LoadHandle Start(std::vector<std::string> keys);
    static std::vector<std::string> WithLabel(std::string_view label);
};

// An asset, or anything else that was named by a reference, seen as a T: itself, or else one of its components.
template <class T>
T* AssetAs(Object* asset) {
    if (T* itself = As<T>(asset)) return itself;
    auto* object = As<StageObject>(asset);
    return object ? object->GetComponent<T>() : nullptr;
}

template <class T>
T* AssetHandle<T>::Result() const {
    std::vector<Object*> results = LoadHandle::Results();
    return results.empty() ? nullptr : AssetAs<T>(results.front());
}

template <class T>
std::vector<T*> AssetHandle<T>::Results() const {
    std::vector<T*> results;
    for (Object* result : LoadHandle::Results()) {
        if (T* fitting = AssetAs<T>(result)) results.push_back(fitting);
    }
    return results;
}

}  // namespace Engine
