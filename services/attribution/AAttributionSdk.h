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

}  // namespace Orvo::External
