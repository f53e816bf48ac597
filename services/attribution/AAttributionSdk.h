#pragma once

#include <fstream>

#include "engine/callbacks/Signal.h"
#include "engine/json/Json.h"
#include "engine/objects/Component.h"
#include "framework/core/text/UriUtils.h"

namespace Orvo::External {

// Interface to the service that finds out which advert led the player to the game. It receives events that show the player's value. It must
// be initialized first.
class AAttributionSdk : public Engine::Component {
public:
    virtual bool IsInitialized() const = 0;
    virtual void Initialize(const std::string& userId) = 0;
    // Sets whether the player allows tracking. If not, the service must not collect any data, not even automatically.
    virtual void SetTracking(bool isAllowed) = 0;
    virtual void SetGlobalProperty(std::string_view name, std::string_view value) = 0;
    virtual void Event(std::string_view name, const Engine::Json& attributes) = 0;

    // Dispatched if the advert contains a link into the game. This also works if the player had to install the game first.
    Engine::Signal<const Core::UriUtils::Parameters&> LinkResolved;
};

// A substitute without a real service. Writes properties and events into a file in the folder of the saves, which is replaced at each start. Receipts
// are left out.
class FileAttributionSdk : public AAttributionSdk {
public:
    static void Describe(Engine::TypeBuilder<FileAttributionSdk>& type);
    static std::filesystem::path FilePath();

    bool IsInitialized() const override { return _isInitialized; }
    void Initialize(const std::string& userId) override;
    void SetTracking(bool isAllowed) override;
    void SetGlobalProperty(std::string_view name, std::string_view value) override;
    void Event(std::string_view name, const Engine::Json& attributes) override;

private:
    std::string _link;  // simulates the link of an advert, for tests
    std::ofstream _file;
    bool _isInitialized = false;
};

}  // namespace Orvo::External
