#pragma once

#include <typeindex>

#include "engine/callbacks/Promise.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/Fwd.h"
#include "game/meta/buildings/BuildingSaveData.h"

// A building of the base consists only of modules: one constructs it, one manages its levels, and others produce something that depends on the level.
// Modules find each other through their building.
namespace Entities::Buildings {

using Orvo::Currencies::CurrencyAmount;

class ABuildingModule : public Engine::Tracked, public std::enable_shared_from_this<ABuildingModule> {
public:
    using ModuleTypes = std::vector<std::type_index>;
    using Prices = std::vector<CurrencyAmount>;

    // Returns the ID of this type of module. A building has at most one module of each type.
    virtual std::string UniqueID() const = 0;
    virtual float DisplayOrder() const { return 0; }
    // Returns the types of modules that must be initialized before this one. The building must contain the modules of GetDependencies(). Those of
    // GetOptionalDependencies() may be missing.
    virtual ModuleTypes GetDependencies() const { return {}; }
    virtual ModuleTypes GetOptionalDependencies() const { return {}; }

    // Overrides must call the base implementation first.
    virtual void Initialize(BuildingDefinition& building) { _ownerBuilding = &building; }
    // Called when all modules of the building are initialized.
    virtual void OnBuildingInitialized() {}
    // Ends all subscriptions. Overrides must call the base implementation last.
    virtual void Terminate();

    BuildingDefinition* OwnerBuilding() const { return _ownerBuilding.Get(); }
    template <class T>
    T* TryGetModule() const;

protected:
    // Returns true if the player has enough money and confirms the prices. If money is missing, opens the shop and returns false. The game continues
    // while the player decides, so check all conditions again before you take the price.
    Engine::Task<bool> ConfirmPrices(Prices prices) const;
    // Takes the prices and calls give as one transaction: if give returns false, nothing is paid. Listeners are notified afterwards.
    static bool TryPay(const Prices& prices, const std::function<bool()>& give);
    // Calls the listener when the player's balance changes in one of the currencies of the prices.
    void ListenToPrices(const Prices& prices,
                        const Engine::Action<Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&>& listener);

    Orvo::Core::Subscriptions _subscriptions;  // subscriptions that end when the module terminates

private:
    Engine::Ref<BuildingDefinition> _ownerBuilding;
    std::vector<Engine::Ref<Orvo::Currencies::CurrencyPocket>> _watchedPockets;
};

// Defines where the notification of a module is shown.
enum class NotificationDisplayMode { All = 0, OnlyGlobalNotificationHolder = 1, OnlyBuilding = 2 };

class INotificationProviderModule {
public:
    virtual ~INotificationProviderModule() = default;
    virtual Buildings::NotificationDisplayMode NotificationDisplayMode() const = 0;
    virtual bool IsNotificationEnabled() const = 0;
    Orvo::Utils::SafeSignal<> NotificationStateChanged;
};
class IVisualBundleProviderModule {
public:
    virtual ~IVisualBundleProviderModule() = default;
    virtual const Orvo::VisualPresets::VisualPresetBundle& VisualPresetBundle() const = 0;
};
class IModifierOwnerModule {
public:
    using Modifiers = std::vector<std::shared_ptr<Orvo::Modifiers::IModifier>>;
    using Templates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;
    virtual ~IModifierOwnerModule() = default;
    virtual Modifiers GetCurrentModifiers() = 0;
    virtual Modifiers GetNextLevelModifiers() = 0;
    // Returns the bonuses that grow with the level of the building.
    virtual Templates ModifierTemplates() const = 0;
};

class BuildingDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Modules = std::vector<std::shared_ptr<ABuildingModule>>;
    static void Describe(Engine::TypeBuilder<BuildingDefinition>& type);

    const Modules& BuildingModules() const { return _buildingModules; }
    // Returns the first module of type T, or null. T may be an interface.
    template <class T>
    T* TryGetBuildingModule() const {
        for (const auto& module : _buildingModules) {
            if (auto* fitting = Engine::As<T>(module.get())) return fitting;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetModulesOfType() const {
        std::vector<T*> modules;
        for (const auto& module : _buildingModules) {
            if (auto* fitting = Engine::As<T>(module.get())) modules.push_back(fitting);
        }
        return modules;
    }
    std::string Title() const;                                               // in the player's language
    Features::FeatureDefinition* Feature() const { return _feature.Get(); }  // presents the building to the player; may be null
    // Returns the building's own visuals first, then those of its modules.
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> VisualPresets() const;

    // Returns the saved data of type T, and creates them if they are missing. Throws if the building isn't initialized.
    template <class T>
    T& GetOrCreateDataModule() const {
        if (!_data) throw std::logic_error("The building " + UniqueID() + " isn't initialised");
        return _data->GetOrCreateDataModule<T>();
    }

    // Called only by MapBuildingManager.
    void Initialize(std::shared_ptr<MainBuildingData> data);
    void Terminate();
    Engine::Promise<bool> IsAllInitialized;

protected:
    void PlayModeEnded() override { Terminate(); }

private:
    Modules ModulesByDependency() const;

    Orvo::VisualPresets::VisualPresetBundle _visual;
    Engine::Ref<Features::FeatureDefinition> _feature;
    Modules _buildingModules;
    std::shared_ptr<MainBuildingData> _data;
};

class InvalidatedBuildingDefinition : public BuildingDefinition {};
class BuildingTranslator : public Orvo::Saving::DefinitionsTranslator<BuildingDefinition, BuildingTranslator, InvalidatedBuildingDefinition> {};

template <class T>
T* ABuildingModule::TryGetModule() const {
    return _ownerBuilding ? _ownerBuilding->TryGetBuildingModule<T>() : nullptr;
}

// Base class of the global events about a building.
struct ABaseBuildingEvent : Orvo::Core::IEvent {
    Engine::Ref<BuildingDefinition> Building;
};
struct BuildingUpgradeStartedEvent : ABaseBuildingEvent {
    int LevelTo = 1;  // the level that the building will reach; 1 if it is being constructed
    std::vector<CurrencyAmount> SpentCurrencies;
};
struct UpgradeFinishNowEvent : ABaseBuildingEvent {
    int Level = 0;
    CurrencyAmount Cost;
    int SecondsRemaining = 0;  // the seconds of the remaining time without its whole minutes, 0 to 59
};

}  // namespace Entities::Buildings
