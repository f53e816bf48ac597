#pragma once

#include "framework/ui/window/IInfoBubbleDefinition.h"
#include "game/level/fight/pace/GameSpeedConfig.h"
#include "game/level/view/ui/LevelView.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Engine {
class Button;
class Image;
}  // namespace Engine
namespace Orvo::InfoBubbles {
class ABaseInfoBubbleController;
class InfoBubbleDefinition;
}  // namespace Orvo::InfoBubbles
namespace Orvo::View {
class WindowDetail;
enum class WindowEventType;
}  // namespace Orvo::View

namespace Entities::Level {

class BonusSpeedupManager;

// A button that switches to the next faster speed of the game, and from the fastest to the slowest. If only one speed is available, the button
// explains why. In a stage that was cleared before, shows a hint if the game runs at the slowest speed.
class GameSpeedController : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GameSpeedController>& type);

    void ChangeCurrentSpeed(int index);

protected:
    void OnCreate() override;
    void OnHide() override;
    void OnRunInstanceLinked(RunInstance& run) override;
    void OnRunInstanceWillUnlink(RunInstance&) override { EndHint(); }

private:
    using Bubble = Engine::Ref<Orvo::InfoBubbles::ABaseInfoBubbleController>;
    using BubbleDefinition = Engine::Ref<Orvo::InfoBubbles::InfoBubbleDefinition>;

    void OnOfferChanged();
    void ResolveCurrentAvailableSpeeds();
    void OnSpeedupButtonClicked();
    Bubble ShowBubble(const BubbleDefinition& definition);

    void CheckForHintOnWaveStarted(int waveIndex);
    void ShowHint();
    void HideHint();
    void EndHint();
    void OnHintVisibilityChanged(bool visible);
    void OnWindowEvent(Orvo::View::WindowEventType type, Orvo::View::WindowDetail* window);

    // Set by designers.
    TextRef _speedupText;
    Engine::Ref<Engine::Button> _speedupButton;
    Engine::Ref<Engine::Image> _glowOnIncreasedSpeed;
    float _glowPerSpeedup = 1;  // opacity that each speed step adds
    Engine::Ref<Engine::Transform> _bubbleRoot;
    ToggleRef _maxSpeedToggle;
    Orvo::InfoBubbles::InfoBubblePlacement _bubblePreferredPlacement{};
    BubbleDefinition _lockedInfoBubble;
    BubbleDefinition _hintInfoBubble;
    int _hintStageIndex = 0;
    int _hintWaveNumber = 5;
    Engine::Ref<GameSpeedConfig> _speedConfig;

    Engine::Ref<BonusSpeedupManager> _bonusSpeedupManager;
    std::vector<float> _baseAvailableSpeeds;
    std::vector<float> _currentAvailableSpeeds;
    int _currentSpeedupIndex = 0;
    Bubble _currentLockedBubble;
    Bubble _currentHintBubble;
    Engine::Subscriptions _heardOfHint, _heardOfWindows;
};

}  // namespace Entities::Level
