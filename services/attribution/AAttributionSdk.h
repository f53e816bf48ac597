#pragma once

#include <fstream>

#include "engine/callbacks/Signal.h"
#include "engine/json/Json.h"
#include "engine/objects/Component.h"
#include "framework/core/text/UriUtils.h"

namespace Orvo::External {

// The service that finds out which advert brought a player. It is told what he does that is worth money; nothing before it has started.
class AAttributionSdk : public Engine::Component {
public:
    virtual bool IsInitialized() const = 0;
    virtual void Initialize(const std::string& userId) = 0;
    // While it is stopped, it notices nothing by itself either.
    virtual void SetTracking(bool isAllowed) = 0;
    virtual void SetGlobalProperty(std::string_view name, std::string_view value) = 0;
    virtual void Event(std::string_view name, const Engine::Json& attributes) = 0;

    // An advert may say where in the game it leads, also to a player who had to install it first.
    Engine::Signal<const Core::UriUtils::Parameters&> LinkResolved;
};

// Where there is no such service: writes what it would hear into a file beside the saves, anew at each start. Receipts are left out.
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
    std::string _link;  // of the advert that has brought whoever plays here, to try that
    std::ofstream _file;
    bool _isInitialized = false;
};

}  // namespace Orvo::External
