#include "game/meta/equipment/GemInfo.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/view/ui/BonusList.h"
#include "game/meta/equipment/GemDisplays.h"
#include "game/meta/equipment/GemRewards.h"

namespace Entities::Equipment {

// Bubbles

Orvo::InfoBubbles::InfoBubbleDefinitionRef GemInfoBubbleButton::TryGetBubbleDefinition() {
    GemInstance* gem = _display ? _display->Gem() : nullptr;
    if (!gem) return nullptr;
    Data = gem;
    return BaseInfoBubbleButton::TryGetBubbleDefinition();
}
void GemInfoBubbleController::SetDefinition(const GemInfoBubbleDefinition& definition) {
    if (_display) _display->SetGem(definition.Data().Get());
}

// Windows

void GemBonusesDisplay::OnShow() {
    Level::BonusEntries entries;
    if (auto* equipment = Orvo::Core::AGame::Service<SocketedEquipmentManager>()) {
        for (auto* item : SocketedEquipmentManager::AllEquipmentTypeDefinitions()) {
            for (const GemInstance* gem : equipment->GetEquippedGems(*item))
                entries.Add(gem->BonusDefinition()->RarityModifierTemplates(), gem->Rarity()->RarityNumber(), gem->GetVisuals());
        }
    }
    if (_bonuses) _bonuses->SetBonusEntries(entries);
}

void GemInfoWindowController::PrepareToOpenWindow(Context& context) {
    if (!context.RewardPreset) return;
    if (_display) _display->DisplayReward(context.RewardPreset, nullptr);
    const auto* rarity = context.RewardPreset->MaxRarity();
    if (_sources) _sources->Display(Orvo::Rewards::ResourceSourceDefinitionsTranslator::GetSources(rarity ? rarity->SaveID() : ""));
}

void GemInfoWindowButton::OnCreate() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &GemInfoWindowButton::OnClicked});
}
void GemInfoWindowButton::OnClicked() {
    if (_window && _display && _display->RewardPreset()) _window->OpenWindow(GemInfoWindowContext{_display->RewardPreset()});
}

void GemInfoBubbleButton::Describe(Engine::TypeBuilder<GemInfoBubbleButton>& type) {
    BaseInfoBubbleButton::Describe(type);
    type.Field<&GemInfoBubbleButton::_display>().Needed();
}
void GemInfoBubbleController::Describe(Engine::TypeBuilder<GemInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Field<&GemInfoBubbleController::_display>().Needed();
}
void GemBonusesDisplay::Describe(Engine::TypeBuilder<GemBonusesDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&GemBonusesDisplay::_bonuses>().Needed();
}
void GemInfoWindowController::Describe(Engine::TypeBuilder<GemInfoWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&GemInfoWindowController::_display, &GemInfoWindowController::_sources>();
}
void GemInfoWindowButton::Describe(Engine::TypeBuilder<GemInfoWindowButton>& type) {
    type.Field<&GemInfoWindowButton::_display>().Needed();
    type.Field<&GemInfoWindowButton::_window>().Needed();
}

}  // namespace Entities::Equipment
