/*
 * Connects displays of gems and gem rewards to the bubbles and windows that explain them. A bubble
 * button passes the gem of its display on as Data, and the bubble controller draws the gem that
 * the definition carries. The info window gets a reward preset from GemInfoWindowButton through
 * GemInfoWindowContext. The bonus summary stands apart from both: it reads the equipped gems from
 * the SocketedEquipmentManager when it is shown.
 */
#include "game/meta/equipment/GemInfo.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/view/ui/BonusList.h"
#include "game/meta/equipment/GemDisplays.h"
#include "game/meta/equipment/GemRewards.h"

namespace Entities::Equipment {

// Opens a bubble with the effects of a gem, for displays that show only its icon.
class GemInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<Engine::Ref<GemInstance>> {
public:
    static void Describe(Engine::TypeBuilder<GemInfoBubbleButton>& type) {
        BaseInfoBubbleButton::Describe(type);
        type.Field<&GemInfoBubbleButton::_display>().Needed();
    }

protected:
    // Reads the gem from the display on each call, because SetGem can change it at any time. Data
    // is set before the base method supplies the definition. An empty socket yields no definition.
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override {
        GemInstance* gem = _display ? _display->Gem() : nullptr;
        if (!gem) return nullptr;
        Data = gem;
        return BaseInfoBubbleButton::TryGetBubbleDefinition();
    }

private:
    Engine::Ref<GemDisplay> _display;
};

void GemInfoBubbleController::SetDefinition(const GemInfoBubbleDefinition& definition) {
    if (_display) _display->SetGem(definition.Data().Get());
}

// Shows the combined bonuses of all equipped gems.
class GemBonusesDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GemBonusesDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&GemBonusesDisplay::_bonuses>().Needed();
    }

protected:
    // Collects the bonuses anew each time the view is shown, and doesn't listen for changes while
    // it is visible. Without the manager the list gets no entries.
    void OnShow() override {
        Level::BonusEntries entries;
        if (auto* equipment = Orvo::Core::AGame::Service<SocketedEquipmentManager>()) {
            for (auto* item : SocketedEquipmentManager::AllEquipmentTypeDefinitions()) {
                for (const GemInstance* gem : equipment->GetEquippedGems(*item))
                    entries.Add(gem->BonusDefinition()->RarityModifierTemplates(), gem->Rarity()->RarityNumber(), gem->GetVisuals());
            }
        }
        if (_bonuses) _bonuses->SetBonusEntries(entries);
    }

private:
    Engine::Ref<Level::AggregatedBonusListDisplay> _bonuses;
};

class GemInfoWindowController : public Orvo::View::WindowController<GemInfoWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<GemInfoWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&GemInfoWindowController::_display, &GemInfoWindowController::_sources>();
    }

protected:
    // Without a preset the widgets stay as they are. The sources are looked up by the save ID of
    // the preset's maximum rarity, not by single gems.
    void PrepareToOpenWindow(Context& context) override {
        if (!context.RewardPreset) return;
        if (_display) _display->DisplayReward(context.RewardPreset, nullptr);
        const auto* rarity = context.RewardPreset->MaxRarity();
        if (_sources) _sources->Display(Orvo::Rewards::ResourceSourceDefinitionsTranslator::GetSources(rarity ? rarity->SaveID() : ""));
    }

private:
    Engine::Ref<GemRewardPresetDisplay> _display;
    Engine::Ref<Orvo::Rewards::ResourceSourceController> _sources;
};

// Opens _window with a GemInfoWindowContext for the reward that _display shows.
class GemInfoWindowButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemInfoWindowButton>& type) {
        type.Field<&GemInfoWindowButton::_display>().Needed();
        type.Field<&GemInfoWindowButton::_window>().Needed();
    }

protected:
    // Expects the button on the same object. Without one, the component does nothing.
    void OnCreate() override {
        if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &GemInfoWindowButton::OnClicked});
    }

private:
    void OnClicked() {
        // The preset is read at the time of the tap. The context shares its ownership, so the
        // window can keep using it even if the display moves on to another reward.
        if (_window && _display && _display->RewardPreset()) _window->OpenWindow(GemInfoWindowContext{_display->RewardPreset()});
    }

    Engine::Ref<GemRewardPresetDisplay> _display;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

void GemInfoBubbleController::Describe(Engine::TypeBuilder<GemInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Field<&GemInfoBubbleController::_display>().Needed();
}

}  // namespace Entities::Equipment
