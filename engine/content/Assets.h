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

// Refers to assets that are being loaded or have been loaded, and keeps them loaded. After the last copy of the handle was released, the next
// Assets::UnloadUnused unloads them.
class LoadHandle {
public:
    using Listener = Action<LoadHandle>;

    LoadHandle() = default;
    explicit LoadHandle(std::shared_ptr<LoadOperation> operation) : _operation(std::move(operation)) {}

    bool IsValid() const { return _operation != nullptr; }  // false after Release
    LoadStatus Status() const;
    bool IsDone() const;  // also true if loading failed
    float Progress() const;
    std::exception_ptr Error() const;
    std::vector<Object*> Results() const;

    // Calls the listener once, immediately if loading has finished.
    void AddListener(Listener listener) const;
    Task<> GetTask() const;
    void WaitUntilDone() const;  // blocks the current frame

    // Releases the assets. If they are still being loaded, they are released as soon as they are loaded.
    void Release() { _operation = nullptr; }

    bool operator==(const LoadHandle&) const = default;

private:
    LoadOperation& Operation() const;

    std::shared_ptr<LoadOperation> _operation;
};

// The handle of an asset of the class T. The result can be null even if loading succeeded, if the asset is of another class.
template <class T>
class AssetHandle : public LoadHandle {
public:
    AssetHandle() = default;
    explicit AssetHandle(LoadHandle handle) : LoadHandle(std::move(handle)) {}

    T* Result() const;
    std::vector<T*> Results() const;

    // Returns the result, or throws the error of the load.
    auto operator co_await() const { return Finish(*this).operator co_await(); }

private:
    static Task<T*> Finish(AssetHandle handle) {
        co_await handle.GetTask();
        co_return handle.Result();
    }
};

// The assets loaded from content/: data sheets, and templates as inactive objects. Each exists once, under its ID or the "$guid" in its file.
// Assets that were loaded synchronously, or that other data refer to, stay loaded until the program ends or reboots.
class Assets {
public:
    // Returns the asset. If it can't be loaded, logs an error and returns null. If T is a component, key names a template, and the result is the
    // component T of that template.
    template <class T>
    static T* Load(std::string_view key) {
        return AssetAs<T>(TryGet(key));
    }
    template <class T>
    static AssetHandle<T> LoadAsync(std::string_view key) {
        return AssetHandle<T>(Start({std::string(key)}));
    }
    // Loads all assets that have this label in the "$labels" of their file.
    template <class T>
    static AssetHandle<T> LoadLabelAsync(std::string_view label) {
        return AssetHandle<T>(Start(WithLabel(label)));
    }

    // Creates an object from a template, after loading that over several frames. The result of the handle is the new object, or null if the parent
    // was destroyed meanwhile. The template stays loaded while the object exists.
    static AssetHandle<StageObject> InstantiateAsync(std::string_view key, StageObject* parent = nullptr);
    // Destroys an object that was created by InstantiateAsync. Returns false for other objects.
    static bool ReleaseInstance(StageObject& instance);

    static void UnloadUnused();

    static bool Exists(std::string_view key);
    static Object* FindLoaded(std::string_view key);
    static Object& Get(std::string_view key);  // loads the asset if necessary; throws if that fails
    static const StageObject& GetTemplate(std::string_view key);

    // Registers how assets are created from files that aren't JSON. extension is, for example, ".png".
    using Reader = std::function<std::unique_ptr<DataSheet>(const std::filesystem::path&)>;
    static void AddFormat(std::string extension, Reader read);

    // Clears the table of assets. Loaded assets stay in memory, but can't be found any more.
    static void Forget();

private:
    static Object* TryGet(std::string_view key);
    static LoadHandle Start(std::vector<std::string> keys);
    static std::vector<std::string> WithLabel(std::string_view label);
};

// Returns the asset as a T, or its component T if it is a template. Returns null if it is neither.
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
