#pragma once

#include <map>

#include "engine/json/Json.h"
#include "engine/objects/Cast.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/saving/SaveSerializer.h"

// The public profile of a player, which other players can see. It consists of sections, one for each feature.
namespace Entities::PublicProfile {

class IPublicProfileProviderData {
public:
    virtual ~IPublicProfileProviderData() = default;
};
using Section = std::shared_ptr<IPublicProfileProviderData>;

// Creates one section of the local player's profile, and reads the same section of other players. Stores on the device whether the section has
// changed since the last upload.
class APublicProfileDataProvider : public Engine::Tracked {
public:
    virtual std::string Key() const = 0;
    virtual Section BuildData() const = 0;
    virtual Engine::Json Write(const IPublicProfileProviderData& data) const = 0;
    // Parses a section of another player's profile. Throws if text isn't a valid section.
    virtual Section Read(std::string_view text) const = 0;

    // Subscribes to everything that changes the section, until Unregister is called.
    virtual void Register() {}
    virtual void Unregister() { _subscriptions.End(); }

    bool IsDirty() const;
    void MarkDirty() { SetDirty(true); }
    void ClearDirty() { SetDirty(false); }
    // Increases with each change. If it has changed during an upload, the section is sent again.
    int ChangeCount() const { return _changeCount; }

protected:
    void NotifyChanged() {
        ++_changeCount;
        MarkDirty();
    }
    template <class... Args>
    void ListenTo(Engine::Signal<Args...>& signal) {
        _subscriptions.Listen(signal, {this, &APublicProfileDataProvider::NotifyChanged});
    }
    template <class T, class Callback>
    void WhenService(Callback callback) {
        _subscriptions.WhenService<T>({this, std::move(callback)});
    }

private:
    Orvo::Core::Subscriptions _subscriptions;
    std::string DirtyPrefsKey() const { return "PublicProfile_Dirty_" + Key(); }
    void SetDirty(bool isDirty);
    int _changeCount = 0;
};

template <std::derived_from<IPublicProfileProviderData> TData>
class APublicProfileDataProviderOf : public APublicProfileDataProvider {
public:
    Engine::Json Write(const IPublicProfileProviderData& data) const override {
        return Orvo::Saving::SaveSerializer::Global().WriteTree(static_cast<const TData&>(data));
    }
    // Always creates a TData, even if the text of another player names a different class.
    Section Read(std::string_view text) const override {
        auto data = std::make_shared<TData>();
        Orvo::Saving::SaveSerializer::Global().Populate(text, *data);
        return data;
    }
};

// The sections of one player's profile, by key.
class PublicProfileFetchResult {
public:
    void SetData(const std::string& key, Section data) { _sections[key] = std::move(data); }
    bool IsEmpty() const { return _sections.empty(); }
    template <class T>
    std::shared_ptr<T> TryGetData(const std::string& key) const {
        auto found = _sections.find(key);
        return found == _sections.end() ? nullptr : std::dynamic_pointer_cast<T>(found->second);
    }

private:
    std::map<std::string, Section> _sections;
};

}  // namespace Entities::PublicProfile
