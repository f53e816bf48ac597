#pragma once

#include "framework/core/collections/Params.h"
#include "framework/ui/Fwd.h"
#include "services/deeplinks/DeepLinkAction.h"

namespace Orvo::DeepLinking {

// Returns Locked if the requirement isn't met.
LinkTargetState StateForRequirement(const std::shared_ptr<Unlockables::IRequirement>& unlockRequirement);

// Opens a window above all others.
class AWindowDeepLinkSubAction : public ADeepLinkSubAction {
public:
    Engine::Task<> Execute(const LinkData& data) final;

protected:
    struct Target {
        View::WindowDefinition* Window = nullptr;  // null if the link has no valid target
        Core::Param Context;
    };
    virtual Target FindTarget(const LinkData& data) = 0;
    // Shows the page inside the window, if the link names one.
    virtual void ShowPage(const Engine::StageObject&, const LinkData&) {}
};

class WindowDeepLinkSubAction : public AWindowDeepLinkSubAction {
public:
    static void Describe(Engine::TypeBuilder<WindowDeepLinkSubAction>& type);
    LinkTargetState TargetState(const LinkData&) const override { return StateForRequirement(_unlockRequirement); }

protected:
    Target FindTarget(const LinkData& data) override { return {IsAvailable(data) ? _window.Get() : nullptr, {}}; }
    View::WindowDefinition* Window() const { return _window.Get(); }

private:
    Engine::Ref<View::WindowDefinition> _window;
    std::shared_ptr<Unlockables::IRequirement> _unlockRequirement;
};

class AScreenDeepLinkSubAction : public ADeepLinkSubAction {
public:
    Engine::Task<> Execute(const LinkData& data) final;

protected:
    struct Target {
        View::IScreenDefinition* Screen = nullptr;  // null if the link has no valid target
        Core::Params Params;
    };
    virtual Target FindTarget(const LinkData& data) = 0;
};

}  // namespace Orvo::DeepLinking
