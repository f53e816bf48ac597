#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/BaseLoaderController.h"

namespace Entities::Global {

// The first boot ever of these saves has come to its end.
struct EventFirstAppOpen : Orvo::Core::IEvent {};

struct EventLoadCompleted : Orvo::Core::IEvent {
    int LoadingTime;  // milliseconds
};

// What this game does when it has loaded.
class LoaderController : public Orvo::Loader::BaseLoaderController {
protected:
    Engine::Task<> OnLoadStarting() override { co_return; }
    Engine::Task<> OnLoadEnding() override;
    void OnLoadCompleted() override;

private:
    static void StartPurchasing();
};

}  // namespace Entities::Global
