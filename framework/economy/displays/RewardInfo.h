#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "framework/ui/window/WindowController.h"

namespace Engine {
class Image;
class Text;
}  // namespace Engine
namespace Orvo::Localization {
class LocalizeStringEvent;
}

// What players can find out about rewards: what is in it, how likely that is, and where to get more.
namespace Orvo::Rewards {

// Touched, it shows in a bubble what a generator gives. Its owner sets Data.
struct RewardsInfo {
    Engine::Ref<const ARewardGenerator> RewardGenerator;
    std::shared_ptr<IRewardGeneratorContext> RewardGeneratorContext;
};
using RewardsInfoBubbleDefinition = InfoBubbles::RuntimeInfoBubbleDefinition<RewardsInfo>;

class RewardsInfoBubbleButton : public InfoBubbles::BaseInfoBubbleButton<RewardsInfo> {};

class RewardsInfoBubbleController : public InfoBubbles::AInfoBubbleController<RewardsInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<RewardsInfoBubbleController>& type);

protected:
    void SetDefinition(const RewardsInfoBubbleDefinition& definition) override;

private:
    Engine::Ref<RewardGeneratorDisplayController> _display;
};

class DropChanceDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DropChanceDisplay>& type);
    void Show(const RollTableRecord& record, float chance);

private:
    Engine::Ref<RewardGeneratorDisplayController> _display;
    Engine::Ref<Engine::Text> _chanceText;
};

// Every record of a roll table with its chance.
class DropChanceListDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DropChanceListDisplay>& type);
    void SetDefinition(const RollTableDefinition* rollTable) {
        SetChances(rollTable, rollTable ? rollTable->CalculateProbabilities() : std::vector<float>());
    }
    // Where there is more to it than the table knows.
    void SetChances(const RollTableDefinition* rollTable, const std::vector<float>& chances);

private:
    CustomUI::DynamicStageObjectList<DropChanceDisplay> _items;
};

struct DropChanceWindowContext {
    Engine::Ref<const RollTableDefinition> RollTable;
    std::optional<std::vector<float>> Chances;  // else those of the table
};
class DropChanceWindowController : public View::WindowController<DropChanceWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<DropChanceWindowController>& type);

protected:
    void PrepareToOpenWindow(const DropChanceWindowContext& context) override {
        if (context.Chances) _list->SetChances(context.RollTable.Get(), *context.Chances);
        else _list->SetDefinition(context.RollTable.Get());
    }

private:
    Engine::Ref<DropChanceListDisplay> _list;
};

// A place where something can be had, and what leads there; see ControlExpressionsManager.
struct ResourceSource {
    static void Describe(Engine::TypeBuilder<ResourceSource>& type);

    Localization::EngineLocalizedString Title;
    Engine::Ref<Engine::Sprite> Icon;
    std::string Expression;
    std::shared_ptr<Conditions::ICondition> DisplayCondition;
};
using ResourceSources = std::vector<ResourceSource>;

// Where which thing can be had, by the ID under which saves know it.
class ResourceSourceDefinitionsTranslator : public Data::AGlobalDataObject<ResourceSourceDefinitionsTranslator> {
public:
    static void Describe(Engine::TypeBuilder<ResourceSourceDefinitionsTranslator>& type);
    static const ResourceSources& GetSources(const std::string& saveID);

private:
    std::map<std::string, ResourceSources> _sources;
};

class ResourceSourceDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ResourceSourceDisplay>& type);
    void Show(const ResourceSource& source);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnClicked();

    Engine::Ref<Localization::LocalizeStringEvent> _title;
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::Button> _button;
    std::string _expression;
};

class ResourceSourceController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ResourceSourceController>& type);
    // Those that are open to the player now.
    void Display(const ResourceSources& sources);

private:
    CustomUI::DynamicStageObjectList<ResourceSourceDisplay> _items;
};

}  // namespace Orvo::Rewards
