#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/game/Subscriptions.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

// Shows one aspect of a run, such as its name or the remaining time. Designers define the list of components of a SeasonController. Components
// refresh when the state of the run changes.
class ASeasonComponent : public Engine::Tracked {
public:
    // season may be null; then nothing is shown.
    void Initialize(SeasonInstance* season);
    void Terminate();
    virtual void Refresh() {}

protected:
    SeasonInstance* Season() const { return _season.Get(); }
    virtual void InitializeSeason() {}
    virtual void TerminateSeason() {}

    // The following functions listen until the season is released. ListenTo refreshes the component after each signal. The button may be null.
    template <class... Args>
    void ListenTo(Engine::Signal<Args...>& signal) {
        _subscriptions.Listen(signal, {this, [this](const auto&...) { Refresh(); }});
    }
    void ListenToClicks(const Engine::Ref<Engine::Button>& button, Engine::Action<> listener);

    Core::Subscriptions _subscriptions;

private:
    Engine::Ref<SeasonInstance> _season;
};

// The part of ASeasonModuleComponent that doesn't depend on the type of the module.
class ABaseSeasonModuleComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<ABaseSeasonModuleComponent>& type);
    // Overrides must call the base function first.
    void Refresh() override;

protected:
    // Called when a module was found, and when it is released. At release the module may already be destroyed.
    virtual void InitializeModule() {}
    virtual void TerminateModule() {}
    // If true, the module toggle is on while the module is active.
    virtual bool SwitchesModuleToggle() const { return true; }

    virtual ASeasonModule* FindModule(const SeasonInstance& season) const = 0;
    ASeasonModule* AnyModule() const { return _module.Get(); }
    SeasonModuleID* ID() const { return _ID.Get(); }
    bool HasWantedID(const ASeasonModule& module) const;
    void InitializeSeason() final;
    void TerminateSeason() final;

private:
    void SetModuleToggle(bool isActive);

    Engine::Ref<SeasonModuleID> _ID;  // if null, shows the first module of the component's type
    Engine::Ref<StateControls::AToggleableBehaviour> _moduleToggle;
    Engine::Ref<ASeasonModule> _module;
};

// Shows one module of the run. Refreshes when the state of the module changes, too:
//
//     class PassTierComponent : public ASeasonModuleComponent<BattlePassSeasonModule> {
//         void Refresh() override {
//             ASeasonModuleComponent::Refresh();
//             if (Module()) _tier->SetText(std::to_string(Module()->CurrentTier()));
//         }
//     };
template <std::derived_from<ASeasonModule> TModule>
class ASeasonModuleComponent : public ABaseSeasonModuleComponent {
public:
    static void Describe(Engine::TypeBuilder<ASeasonModuleComponent>& type) { type.template Base<ABaseSeasonModuleComponent>(); }

protected:
    TModule* Module() const { return static_cast<TModule*>(AnyModule()); }
    // The first module for which this returns true is shown.
    virtual bool ModuleFilter(const TModule&) const { return true; }

private:
    ASeasonModule* FindModule(const SeasonInstance& season) const final {
        return season.TryGetModule<TModule>([this](const TModule& module) { return HasWantedID(module) && ModuleFilter(module); });
    }
};

}  // namespace Orvo::Seasonality
