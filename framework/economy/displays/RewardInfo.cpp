/*
 * Fills the views that tell the player about rewards: an info bubble for a generator, a window
 * with the chances of a roll table, and a list of places to get a resource. Bubble and chance rows
 * leave the drawing to a RewardGeneratorDisplayController, which they clean before showing
 * something new. The two lists first set their number of active items and then fill these by
 * index. A click on a source runs the control expression stored in its row.
 */
#include "framework/economy/displays/RewardInfo.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/stats/control_expressions/ControlExpressionsManager.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Rewards {

class RewardsInfoBubbleController : public InfoBubbles::AInfoBubbleController<RewardsInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<RewardsInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>();
        type.Fields<&RewardsInfoBubbleController::_display>();
        type.Field<&RewardsInfoBubbleController::_title>().Placeholders({"GOAL"});
    }

protected:
    void SetDefinition(const RewardsInfoBubbleDefinition& definition) override {
        const RewardsInfo& info = definition.Data();
        if (_title) _title->SetParameterValue("GOAL", info.Goal);
        if (!_display) return;
        // Also drops displays that still wait for the end of the frame, so that rewards of an
        // earlier generator can't turn up among the new ones.
        _display->CleanDisplay();
        if (info.RewardGenerator) _display->DisplayRewardGenerator(*info.RewardGenerator, info.RewardGeneratorContext.get());
    }

private:
    Engine::Ref<RewardGeneratorDisplayController> _display;
    Engine::Ref<Localization::LocalizeStringEvent> _title;
};

void DropChanceDisplay::Show(const RollTableRecord& record, float chance) {
    if (_display) {
        _display->CleanDisplay();
        _display->DisplayReward(record);
    }
    // Rounds to two decimals of a percent: 0.12344 becomes 1234.4, then 1234, and is passed on as
    // 12.34.
    if (_chanceText) _chanceText->SetText(Utils::FormatHelper::FormatPercent(std::round(chance * 10000) / 100));
}
void DropChanceDisplay::Describe(Engine::TypeBuilder<DropChanceDisplay>& type) {
    type.Fields<&DropChanceDisplay::_display, &DropChanceDisplay::_chanceText>();
}

void DropChanceListDisplay::SetChances(const RollTableDefinition* rollTable, const std::vector<float>& chances) {
    // Records and chances belong together by index, and the shorter list decides: 5 records with 3
    // chances give 3 rows. Without a table the count is 0, so the loop doesn't touch the null
    // pointer.
    std::size_t count = rollTable ? std::min(chances.size(), rollTable->Records().size()) : 0;
    _items.UpdateActiveStates(static_cast<int>(count));
    for (std::size_t i = 0; i < count; ++i) _items[static_cast<int>(i)].Show(rollTable->Records()[i], chances[i]);
}
void DropChanceListDisplay::Describe(Engine::TypeBuilder<DropChanceListDisplay>& type) { type.Field<&DropChanceListDisplay::_items>(); }

class DropChanceWindowController : public View::WindowController<DropChanceWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<DropChanceWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&DropChanceWindowController::_list>().Needed();
    }

protected:
    void PrepareToOpenWindow(const DropChanceWindowContext& context) override {
        // Chances that are set but empty still count as set: they give no rows, instead of the
        // chances of the table.
        if (context.Chances) _list->SetChances(context.RollTable.Get(), *context.Chances);
        else _list->SetDefinition(context.RollTable.Get());
    }

private:
    Engine::Ref<DropChanceListDisplay> _list;
};

void ResourceSource::Describe(Engine::TypeBuilder<ResourceSource>& type) {
    type.Fields<&ResourceSource::Title, &ResourceSource::Icon, &ResourceSource::Expression, &ResourceSource::DisplayCondition>();
}

const ResourceSources& ResourceSourceDefinitionsTranslator::GetSources(const std::string& saveID) {
    // Static, because the method returns a reference, which has to stay valid after the call. Used
    // for an unknown ID and when there is no instance.
    static const ResourceSources none;
    auto* info = Instance();
    if (!info) return none;
    auto found = info->_sources.find(saveID);
    return found == info->_sources.end() ? none : found->second;
}
void ResourceSourceDefinitionsTranslator::Describe(Engine::TypeBuilder<ResourceSourceDefinitionsTranslator>& type) {
    type.Field<&ResourceSourceDefinitionsTranslator::_sources>();
}

void ResourceSourceDisplay::Show(const ResourceSource& source) {
    if (_title) _title->SetTerm(source.Title);
    if (_icon) _icon->SetSprite(source.Icon.Get());
    // A copy, so that a later click doesn't depend on the source still existing.
    _expression = source.Expression;
    if (_button) _button->SetInteractable(!_expression.empty());  // a source without an expression only shows its name
}
void ResourceSourceDisplay::OnEnable() {
    if (_button) ListenWhileEnabled(_button->Clicked, {this, &ResourceSourceDisplay::OnClicked});
}
void ResourceSourceDisplay::OnClicked() {
    auto* expressions = Core::AGame::Service<ControlExpressions::ControlExpressionsManager>();
    auto action = expressions ? expressions->TryGetExpressionAction(_expression) : nullptr;
    // The order matters: the action runs first, and is asked about the window only if it reports
    // success. A click without an action, or with one that fails, leaves the window open.
    bool closesWindow = action && action->InvokeAction() && action->ShouldCloseWindowOnInvoke();
    auto* window = closesWindow ? View::WindowManager::GetParentWindowDetail(GetObject()) : nullptr;
    if (window) window->GetWindowController()->CloseWindow();
}
void ResourceSourceDisplay::Describe(Engine::TypeBuilder<ResourceSourceDisplay>& type) {
    type.Fields<&ResourceSourceDisplay::_icon, &ResourceSourceDisplay::_button>();
    type.Field<&ResourceSourceDisplay::_title>();
}

void ResourceSourceController::Display(const ResourceSources& sources) {
    // Collected first, because the number of items is set before they are filled. If the second of
    // three sources is left out, the third one moves to index 1. The pointers refer to elements of
    // sources and are used only during this call.
    std::vector<const ResourceSource*> availableSources;
    for (const ResourceSource& source : sources) {
        if (Conditions::ConditionExtensions::TryEvaluate(source.DisplayCondition)) availableSources.push_back(&source);
    }
    _items.UpdateActiveStates(static_cast<int>(availableSources.size()));
    for (std::size_t i = 0; i < availableSources.size(); ++i) _items[static_cast<int>(i)].Show(*availableSources[i]);
}
void ResourceSourceController::Describe(Engine::TypeBuilder<ResourceSourceController>& type) { type.Field<&ResourceSourceController::_items>(); }
static const Engine::Described<RewardsInfoBubbleButton> described;

}  // namespace Orvo::Rewards
