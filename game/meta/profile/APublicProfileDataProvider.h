#pragma once

#include <map>

#include "engine/callbacks/Signal.h"
#include "engine/json/Json.h"
#include "engine/objects/Cast.h"
#include "framework/saving/SaveSerializer.h"

// What others may see of a player, in sections that each feature fills.
namespace Entities::PublicProfile {

class IPublicProfileProviderData {
public:
    virtual ~IPublicProfileProviderData() = default;
};
using Section = std::shared_ptr<IPublicProfileProviderData>;

// Makes one section of the player's own, and reads those of others. What has changed since the cloud last heard of it is remembered on the
// device.
class APublicProfileDataProvider : public Engine::Tracked {
public:
    virtual std::string Key() const = 0;
    virtual Section BuildData() const = 0;
    virtual Engine::Json Write(const IPublicProfileProviderData& data) const = 0;
    // Throws when the text isn't such a section.
    virtual Section Read(std::string_view text) const = 0;

    // Begin and end to watch the feature.
    virtual void Register() {}
    virtual void Unregister() {}

    bool IsDirty() const;
    void MarkDirty() { SetDirty(true); }
    void ClearDirty() { SetDirty(false); }
    // Goes up with every change, so that a section that changes on its way to the cloud is sent again.
    int ChangeCount() const { return _changeCount; }

protected:
    void NotifyChanged() {
        ++_changeCount;
        MarkDirty();
    }

private:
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
    // Of this class, whatever the text of somebody else says.
    Section Read(std::string_view text) const override {
        auto data = std::make_shared<TData>();
        Orvo::Saving::SaveSerializer::Global().Populate(text, *data);
        return data;
    }
};

// One player's sections, by their keys.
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
