#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/view/Fwd.h"

namespace Entities::Equipment {

class GemDisplay;
class GemInstance;
class GemRewardPreset;
class GemRewardPresetDisplay;

// Opens a bubble with the effects of a gem, for displays that show only its icon.
class GemInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<Engine::Ref<GemInstance>> {
public:
    static void Describe(Engine::TypeBuilder<GemInfoBubbleButton>& type);

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override;

private:
    Engine::Ref<GemDisplay> _display;
};
using GemInfoBubbleDefinition = Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<Engine::Ref<GemInstance>>;
class GemInfoBubbleController : public Orvo::InfoBubbles::AInfoBubbleController<GemInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<GemInfoBubbleController>& type);

protected:
    void SetDefinition(const GemInfoBubbleDefinition& definition) override;

private:
    Engine::Ref<GemDisplay> _display;
};

// Shows the combined bonuses of all equipped gems.
class GemBonusesDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GemBonusesDisplay>& type);

protected:
    void OnShow() override;

private:
    Engine::Ref<Level::AggregatedBonusListDisplay> _bonuses;
};

// The context of a window that shows which gems a random reward can contain, and where the player can get them.
struct GemInfoWindowContext {
    std::shared_ptr<GemRewardPreset> RewardPreset;
};
class GemInfoWindowController : public Orvo::View::WindowController<GemInfoWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<GemInfoWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& context) override;

private:
    Engine::Ref<GemRewardPresetDisplay> _display;
    Engine::Ref<Orvo::Rewards::ResourceSourceController> _sources;
};

// Opens _window with a GemInfoWindowContext for the reward that _display shows.
class GemInfoWindowButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemInfoWindowButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    Engine::Ref<GemRewardPresetDisplay> _display;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

}  // namespace Entities::Equipment
