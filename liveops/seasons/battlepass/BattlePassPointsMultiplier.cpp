/*
 * Applies a factor to the points of a list of passes while a timed module is active, and shows
 * that factor in the UI. When the active state changes, the module looks up each listed pass in
 * its own season and sets or removes a modifier there. The pass applies its multiplier when points
 * arrive, so points earned before the change keep their value. The component reads the factor from
 * its module at each refresh.
 */
#include "engine/types/Type.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

// Multiplies the points that some passes earn, for a part of the season.
class BattlePassPointsMultiplierSeasonModule : public TimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<BattlePassPointsMultiplierSeasonModule>& type) {
        type.SaveName("BattlePassPointsMultiplierSeasonModule").Base<TimedSeasonModule>();
        type.Both("multiplier", &BattlePassPointsMultiplierSeasonModule::_pointsMultiplier).AtLeast(0);
        type.Both("module_ids", &BattlePassPointsMultiplierSeasonModule::_battlePassModuleIDs).field.Needed();
    }
    int PointsMultiplier() const { return _pointsMultiplier; }

protected:
    void OnStateChanged(bool isActive) override {
        for (const auto& id : _battlePassModuleIDs) {
            // The lookup goes through the parent season, so an ID that this season has no pass for
            // is skipped.
            auto* pass = ParentSeason()->TryGetModule<BattlePassSeasonModule>(id.Get());
            if (!pass) continue;
            // Both branches use this module's UniqueID as the key. So the removal takes away just
            // this module's factor, and a modifier set under another ID stays.
            if (isActive)
                pass->PointsMultiplierVariable().SetModifier(UniqueID(), static_cast<float>(_pointsMultiplier), ValueScalingType::Multiplier);
            else pass->PointsMultiplierVariable().RemoveModifier(UniqueID());
        }
        TimedSeasonModule::OnStateChanged(isActive);
    }

private:
    int _pointsMultiplier = 5;                                      // factor of the points
    std::vector<Engine::Ref<SeasonModuleID>> _battlePassModuleIDs;  // the passes whose points are multiplied
};

// Shows the multiplier. Its toggle is on while the module is active.
class BattlePassPointsMultiplierComponent : public ASeasonModuleComponent<BattlePassPointsMultiplierSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<BattlePassPointsMultiplierComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Fields<&BattlePassPointsMultiplierComponent::_multiplierText, &BattlePassPointsMultiplierComponent::_numberFormatter>();
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        // Without a module there is no factor to show, so the text stays as it is.
        if (!Module()) return;
        int multiplier = Module()->PointsMultiplier();
        View::SetText(_multiplierText, _numberFormatter ? _numberFormatter->FormatValue(multiplier) : fmt::format("×{}", multiplier));
    }

private:
    View::TextRef _multiplierText;
    Engine::Ref<Localization::ABaseNumberFormatterDefinition> _numberFormatter;  // the format of the multiplier; "×5" if null
};

}  // namespace Orvo::Seasonality
