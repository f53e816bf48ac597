#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/AGame.h"
#include "framework/core/loader/ILoadable.h"
#include "services/deeplinks/DeepLinkAction.h"

namespace Orvo::DeepLinking {

// A source of links. Links that arrived before Initialize are dispatched by Initialize.
class ADeepLinkAdapter : public Engine::Tracked {
public:
    Engine::Signal<const LinkData&> DeepLinkReceived;
    virtual std::string_view DisplayName() const = 0;
    virtual void Initialize() = 0;
    virtual void Terminate() = 0;
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
};

// A source of links that listens to the service T.
template <class T>
class AServiceDeepLinkAdapter : public ADeepLinkAdapter {
public:
    void Initialize() final {
        if (T* service = Core::AGame::Service<T>()) Initialize(*service);
    }
    void Terminate() final { _subscriptions.End(); }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override { dependencies.insert(typeid(T)); }

protected:
    virtual void Initialize(T& service) = 0;

    Engine::Subscriptions _subscriptions;  // connections to signals of the service; they end with Terminate
};

}  // namespace Orvo::DeepLinking
