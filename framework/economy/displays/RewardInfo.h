#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/InfoBubbleButtons.h"

// Information about rewards for the player: contents, chances, and where to get more.
namespace Orvo::Rewards {

// The data of RewardsInfoBubbleButton, which shows the possible rewards of a generator in an info bubble. The owner of the button sets it as Data.
struct RewardsInfo {
    Engine::Ref<const ARewardGenerator> RewardGenerator;
    std::shared_ptr<IRewardGeneratorContext> RewardGeneratorContext;
    std::string Goal = {};  // replaces {GOAL} in the title of the bubble
};
using RewardsInfoBubbleDefinition = InfoBubbles::RuntimeInfoBubbleDefinition<RewardsInfo>;

class RewardsInfoBubbleButton : public InfoBubbles::BaseInfoBubbleButton<RewardsInfo> {};

class DropChanceDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DropChanceDisplay>& type);
    void Show(const RollTableRecord& record, float chance);

private:
    Engine::Ref<RewardGeneratorDisplayController> _display;
    Engine::Ref<Engine::Text> _chanceText;
};

// Lists all records of a roll table with their chances.
class DropChanceListDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DropChanceListDisplay>& type);
    void SetDefinition(const RollTableDefinition* rollTable) {
        SetChances(rollTable, rollTable ? rollTable->CalculateProbabilities() : std::vector<float>());
    }
    // Shows the records of the table with these chances, instead of the chances that the table defines.
    void SetChances(const RollTableDefinition* rollTable, const std::vector<float>& chances);

private:
    CustomUI::DynamicStageObjectList<DropChanceDisplay> _items;
};

struct DropChanceWindowContext {
    Engine::Ref<const RollTableDefinition> RollTable;
    std::optional<std::vector<float>> Chances;  // one chance for each record, from 0 to 1; if not set, the chances that the table defines are shown
};

// A place where the player can get a resource. Expression is the control expression that opens this place, such as "OpenScreen*shop".
struct ResourceSource {
    static void Describe(Engine::TypeBuilder<ResourceSource>& type);

    Localization::EngineLocalizedString Title;
    Engine::Ref<Engine::Sprite> Icon;
    std::string Expression;
    std::shared_ptr<Conditions::ICondition> DisplayCondition;
};
using ResourceSources = std::vector<ResourceSource>;

// Maps the save ID of a resource, such as a skin, to the places where the player can get it.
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
    // Shows only the sources whose condition is met.
    void Display(const ResourceSources& sources);

private:
    CustomUI::DynamicStageObjectList<ResourceSourceDisplay> _items;
};

}  // namespace Orvo::Rewards
