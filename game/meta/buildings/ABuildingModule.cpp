/*
 * Runs the life cycle of a building's modules and gives them common help with prices.
 * BuildingDefinition stores the saved data, initializes its modules with dependencies first, tells
 * each one when all are ready and then resolves IsAllInitialized; Terminate releases modules and
 * data again. Through the base class, modules ask the player to confirm prices, pay in one deal
 * and follow the currencies concerned until they terminate.
 */
#include "game/meta/buildings/ABuildingModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/json/ListByUniqueIDConverter.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/stats/features/FeatureDefinition.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Currencies::IShopping;

Engine::Task<bool> ABuildingModule::ConfirmPrices(Prices prices) const {
    if (!AGame::IsServiceRegistered<ICurrencyManager>() || IShopping::TryOpenShopForMissing(prices)) co_return false;
    Orvo::Currencies::Goods goods{.Name = _ownerBuilding ? _ownerBuilding->Title() : ""};
    // Every result other than Denied counts as a confirmation.
    co_return co_await IShopping::TryShowAndWaitConfirmAsync(std::move(prices), std::move(goods)) != Orvo::Currencies::PurchaseConfirmResult::Denied;
}

bool ABuildingModule::TryPay(const Prices& prices, const std::function<bool()>& give) {
    return Orvo::Currencies::MakeDeal({.Prices = prices, .Give = give}) == Orvo::Currencies::DealResult::Done;
}

// Listens to each pocket once, even over several calls. If a first call names currencies A and B
// and a second one B and C, the second adds only C, and B keeps the listener of the first call.
void ABuildingModule::ListenToPrices(const Prices& prices,
                                     const Engine::Action<Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&>& listener) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    for (const CurrencyAmount& price : prices) {
        auto* pocket = currencies ? currencies->GetCurrencyPocket(price.Definition()) : nullptr;
        if (!pocket || Engine::Holds(_watchedPockets, pocket)) continue;
        _subscriptions.Listen(pocket->SignalOnCurrencyChange, listener);
        _watchedPockets.emplace_back(pocket);
    }
}

// The watched pockets must be forgotten together with the subscriptions. Otherwise ListenToPrices
// would skip them after the next Initialize, and no listener would be called. Afterwards
// TryGetModule returns null, which is why overrides do their own work first.
void ABuildingModule::Terminate() {
    _subscriptions.End();
    _watchedPockets.clear();
    _ownerBuilding = nullptr;
}

std::string BuildingDefinition::Title() const {
    const auto* name = _visual.TryGetValueByUniqueID<Orvo::VisualPresets::LocalizedStringVisualPreset>("title");
    return name ? name->ToString() : "";
}

void BuildingDefinition::Initialize(std::shared_ptr<MainBuildingData> data) {
    // Set before the modules are initialized, because GetOrCreateDataModule throws without it.
    _data = std::move(data);
    Modules modules = ModulesByDependency();
    for (const auto& module : modules) module->Initialize(*this);
    // A second pass, so that here a module can also rely on modules that come after it in the
    // order.
    for (const auto& module : modules) module->OnBuildingInitialized();
    IsAllInitialized.Dispatch(true);
}

void BuildingDefinition::Terminate() {
    // Without data the building isn't initialized, so a repeated call does nothing.
    if (!_data) return;
    // Goes through a copy, which keeps the modules alive and the loop valid even if the list
    // changes meanwhile.
    for (const auto& module : Modules(_buildingModules)) {
        if (module) module->Terminate();
    }
    // Released last, so that modules can still reach their saved data while they terminate.
    _data = nullptr;
}

// Sorts depth-first. If the list is A, B, C and A depends on C, the result is C, A, B. Modules
// without dependencies between them keep their order.
BuildingDefinition::Modules BuildingDefinition::ModulesByDependency() const {
    Modules ordered;
    std::vector<const ABuildingModule*> visited;
    auto visit = [&](auto& self, const std::shared_ptr<ABuildingModule>& module) -> void {
        if (!module || Engine::Holds(visited, module.get())) return;
        // Marked before its dependencies are visited, so that modules that depend on each other
        // don't cause endless recursion.
        visited.push_back(module.get());
        auto types = module->GetDependencies();
        std::ranges::copy(module->GetOptionalDependencies(), std::back_inserter(types));
        for (const std::type_index& type : types) {
            // Compares the exact type, so a dependency given as a base class or interface finds
            // nothing. A type without a module is skipped, whether it is optional or not.
            auto dependency = std::ranges::find_if(_buildingModules, [&](const auto& other) { return other && type == typeid(*other.get()); });
            if (dependency != _buildingModules.end()) self(self, *dependency);
        }
        ordered.push_back(module);
    };
    for (const auto& module : _buildingModules) visit(visit, module);
    return ordered;
}

// The pointers refer to members of the building and to bundles of its modules, so don't keep them
// longer than those exist.
std::vector<const Orvo::VisualPresets::VisualPresetBundle*> BuildingDefinition::VisualPresets() const {
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> presets{&_visual};
    for (const auto* module : GetModulesOfType<IVisualBundleProviderModule>()) presets.push_back(&module->VisualPresetBundle());
    return presets;
}

void BuildingDefinition::Describe(Engine::TypeBuilder<BuildingDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&BuildingDefinition::_visual, &BuildingDefinition::_feature>();
    type.Field("modules", &BuildingDefinition::_buildingModules).FormerName("buildingModules");
    type.Saved("modules", &BuildingDefinition::_buildingModules).Convert(std::make_shared<Orvo::Utils::ListByUniqueIDConverter<ABuildingModule>>());
}
static const Engine::Described<InvalidatedBuildingDefinition, BuildingTranslator> described;

}  // namespace Entities::Buildings
