#pragma once

#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Orvo::Seasonality {

// One aspect of a run that is on display, such as its name or the time that is left. A SeasonController has a list of them, which
// designers put together. They follow the run's state.
class ASeasonComponent : public Engine::Tracked {
public:
    // None is a run, too: then there is nothing to show.
    void Initialize(SeasonInstance* season);
    void Terminate();
    virtual void Refresh() {}

protected:
    SeasonInstance* Season() const { return _season.Get(); }
    virtual void InitializeSeason() {}
    virtual void TerminateSeason() {}

private:
    void OnSeasonStateChanged(SeasonInstance&, SeasonState) { Refresh(); }

    Engine::Ref<SeasonInstance> _season;
};

// What ASeasonModuleComponent does for a module of any kind.
class ABaseSeasonModuleComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<ABaseSeasonModuleComponent>& type);
    // Overrides call it first.
    void Refresh() override;

protected:
    // Once there is a module, and when it goes. By then it may have ended.
    virtual void InitializeModule() {}
    virtual void TerminateModule() {}
    // The toggle is on while there is an active module.
    virtual bool SwitchesModuleToggle() const { return true; }

    virtual ASeasonModule* FindModule(const SeasonInstance& season) const = 0;
    ASeasonModule* AnyModule() const { return _module.Get(); }
    void InitializeSeason() final;
    void TerminateSeason() final;

private:
    void OnModuleStateChanged(SeasonInstance*, ASeasonModule&) { Refresh(); }
    void SetModuleToggle(bool isActive);

    Engine::Ref<StateControls::AToggleableBehaviour> _moduleToggle;
    Engine::Ref<ASeasonModule> _module;
};

// Shows something of one module of the run, and follows that module's state as well:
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
    // The first that passes is shown.
    virtual bool ModuleFilter(const TModule&) const { return true; }

private:
    ASeasonModule* FindModule(const SeasonInstance& season) const final {
        return season.TryGetModule<TModule>([this](const TModule& module) { return ModuleFilter(module); });
    }
};

// Of the module with one ID.
template <std::derived_from<UniqueSeasonModule> TModule>
class AUniqueSeasonModuleComponent : public ASeasonModuleComponent<TModule> {
public:
    static void Describe(Engine::TypeBuilder<AUniqueSeasonModuleComponent>& type) {
        type.template Base<ABaseSeasonModuleComponent>();
        type.Field("id", &AUniqueSeasonModuleComponent::_ID);
    }

protected:
    bool ModuleFilter(const TModule& module) const override { return module.ID() == _ID.Get(); }

private:
    Engine::Ref<SeasonModuleID> _ID;
};

}  // namespace Orvo::Seasonality
