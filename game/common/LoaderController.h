#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/BaseLoaderController.h"

namespace Entities::Global {

// Sent at the end of the first boot with a new save.
struct EventFirstAppOpen : Orvo::Core::IEvent {};

struct EventLoadCompleted : Orvo::Core::IEvent {
    int LoadingTime;  // milliseconds
};

// Adds the steps at the end of loading that only this game needs, such as the connection to the store.
class LoaderController : public Orvo::Loader::BaseLoaderController {
protected:
    Engine::Task<> OnLoadStarting() override { co_return; }
    Engine::Task<> OnLoadEnding() override;
    void OnLoadCompleted() override;

private:
    static void StartPurchasing();
};

}  // namespace Entities::Global
