/*
 * Controls how fast the battle runs, through one button and the list of speeds that the player has
 * at the moment. Linking a run loads the base speeds and selects one; a temporary bonus can add
 * one more at the end of the list. Each selection goes through ChangeCurrentSpeed, which sets the
 * time scale and refreshes the widgets. The player's choice is stored as a speed rather than an
 * index, so it can be matched against a different list. A separate part shows a hint bubble at one
 * wave and takes it away while a window is open.
 */
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/IInfoBubbleDefinition.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"
#include "framework/ui/window/InfoBubbleManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/pace/BonusSpeedup.h"
#include "game/level/fight/pace/GameSpeedConfig.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/view/ui/LevelView.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Orvo::View {
enum class WindowEventType;
}  // namespace Orvo::View

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::View::WindowEventType;
using Orvo::View::WindowManager;

// A button that switches to the next faster speed of the game, and from the fastest to the slowest. A battle begins with the fastest speed, unless the
// player has chosen a slower one before. If only one speed is available, the button explains why. In the stage _hintStageIndex, shows a hint if the
// player has won the stage before and uses the slowest speed.
class GameSpeedController : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GameSpeedController>& type);

    void ChangeCurrentSpeed(int index);

protected:
    void OnCreate() override;
    void OnHide() override { EndHint(); }
    void OnRunInstanceLinked(RunInstance& run) override;
    void OnRunInstanceWillUnlink(RunInstance&) override { EndHint(); }

private:
    using Bubble = Engine::Ref<Orvo::InfoBubbles::ABaseInfoBubbleController>;
    using BubbleDefinition = Engine::Ref<Orvo::InfoBubbles::InfoBubbleDefinition>;

    void OnMembershipChanged();
    void OnVideoBonusChanged();
    void StartWithChosenSpeed();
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
    float _glowPerSpeedup = 1;  // opacity that each speed step adds to the glow
    Engine::Ref<Engine::Transform> _bubbleRoot;
    ToggleRef _maxSpeedToggle;
    Orvo::InfoBubbles::InfoBubblePlacement _bubblePreferredPlacement{};
    BubbleDefinition _lockedInfoBubble;
    BubbleDefinition _hintInfoBubble;
    int _hintStageIndex = 0;
    // Counted from 1, while the wave signal gives an index from 0: the value 5 means index 4.
    int _hintWaveNumber = 5;
    Engine::Ref<GameSpeedConfig> _speedConfig;
    Engine::Ref<Orvo::DataStructures::AVariable<float>> _chosenSpeed;  // 0 if the player wants the fastest speed

    Engine::Ref<BonusSpeedupManager> _bonusSpeedupManager;
    // Speeds without the temporary bonus, from slowest to fastest. The search in
    // StartWithChosenSpeed depends on this order.
    std::vector<float> _baseAvailableSpeeds;
    std::vector<float> _currentAvailableSpeeds;
    // Index into _currentAvailableSpeeds, not into the base list.
    int _currentSpeedupIndex = 0;
    bool _hasBonusSpeed = false;  // whether the player was a member when _baseAvailableSpeeds was set
    Bubble _currentLockedBubble;
    Bubble _currentHintBubble;
    // Kept apart because the first ends whenever the bubble is hidden, while the second must
    // outlive that, so that the hint can return after a window closes.
    Engine::Subscriptions _hintSubscriptions, _windowSubscriptions;
};

void GameSpeedController::OnCreate() {
    ALevelViewBehaviour::OnCreate();
    if (_speedupButton) _speedupButton->Clicked.AddListener({this, &GameSpeedController::OnSpeedupButtonClicked});
}

void GameSpeedController::OnRunInstanceLinked(RunInstance& run) {
    // Has to be set before StartWithChosenSpeed, which leads to a check for an active bonus
    // through it.
    _bonusSpeedupManager = AGame::Service<BonusSpeedupManager>();
    if (const auto& bonus = _speedConfig->BonusSpeedRequirement())
        bonus->AddFollower({this, &GameSpeedController::OnMembershipChanged}, _runSubscriptions);
    if (_bonusSpeedupManager)
        _runSubscriptions.Listen(_bonusSpeedupManager->SignalBonusSpeedupStateChanged(), {this, &GameSpeedController::OnVideoBonusChanged});
    if (run.LevelContext().CampaignStageIndex() == _hintStageIndex)
        _runSubscriptions.Listen(run.WaveStarted(), {this, &GameSpeedController::CheckForHintOnWaveStarted});
    StartWithChosenSpeed();
}

// The player expects the fastest speed after paying for it. Other news about the membership, such as a new daily reward, don't change the speed.
void GameSpeedController::OnMembershipChanged() {
    if (_speedConfig->IsBonusSpeedActive() == _hasBonusSpeed) return;
    // _hasBonusSpeed still has the old value here, so this resets the choice only when the
    // membership starts. When it ends, the choice stays and StartWithChosenSpeed fits it to the
    // new list.
    if (_chosenSpeed && !_hasBonusSpeed) _chosenSpeed->SetValue(0);
    StartWithChosenSpeed();
}

void GameSpeedController::OnVideoBonusChanged() {
    // Clears the choice only while the bonus is active. When the bonus ends, nothing is stored,
    // and the call below brings the index back into range.
    if (_chosenSpeed && _bonusSpeedupManager->IsBonusSpeedupActive()) _chosenSpeed->SetValue(0);
    ResolveCurrentAvailableSpeeds();
}

// Selects the fastest speed, or the one that the player has chosen. If this stage doesn't have that one, selects the next lower one.
void GameSpeedController::StartWithChosenSpeed() {
    _hasBonusSpeed = _speedConfig->IsBonusSpeedActive();
    _baseAvailableSpeeds = _speedConfig->GetSpeeds(*CurrentRunInstance());
    _currentSpeedupIndex = static_cast<int>(_baseAvailableSpeeds.size()) - 1;
    ResolveCurrentAvailableSpeeds();
    float chosenSpeed = _chosenSpeed ? _chosenSpeed->GetValue() : 0;
    if (!(chosenSpeed > 0)) return;
    // Finds the first speed above the choice and steps back one. With speeds 1, 1.5 and 3 and a
    // choice of 2, the first faster one is at index 2, so index 1 (1.5) is used. A choice above
    // all speeds gives the last one; a choice below all gives -1, which is raised to 0.
    auto faster = std::ranges::find_if(_currentAvailableSpeeds, [chosenSpeed](float speed) { return speed > chosenSpeed; });
    ChangeCurrentSpeed(std::max(0, static_cast<int>(faster - _currentAvailableSpeeds.begin()) - 1));
}

// Rebuilds the list from the base speeds, so repeated calls don't add the bonus twice. With base
// speeds 1, 2, 3 and a bonus of 1, the list becomes 1, 2, 3, 4 and index 3 is selected. When the
// bonus ends, index 3 is cut back to 2, while a lower index picked in the meantime stays.
void GameSpeedController::ResolveCurrentAvailableSpeeds() {
    _currentAvailableSpeeds = _baseAvailableSpeeds;
    if (_bonusSpeedupManager && _bonusSpeedupManager->IsBonusSpeedupActive()) {
        _currentSpeedupIndex = static_cast<int>(_currentAvailableSpeeds.size());
        _currentAvailableSpeeds.push_back(_baseAvailableSpeeds.back() + _bonusSpeedupManager->BonusSpeedup());
    }
    ChangeCurrentSpeed(std::min(_currentSpeedupIndex, static_cast<int>(_currentAvailableSpeeds.size()) - 1));
}

void GameSpeedController::ChangeCurrentSpeed(int index) {
    // Ignores an index outside the list, including the -1 that an empty list leads to.
    if (index < 0 || index >= std::ssize(_currentAvailableSpeeds)) return;
    _currentSpeedupIndex = index;
    float speed = _currentAvailableSpeeds[index];
    if (auto* time = AGame::Service<TimeScaleManager>()) time->SetCurrentTimeScaleBySpeedup(speed);
    if (auto* world = AGame::Service<IWorldProgress>()) world->SetLastUsedSpeedIndex(index);

    SetText(_speedupText, "x" + Orvo::Utils::FormatHelper::FormatNumber(speed));
    SetToggle(_maxSpeedToggle, index == std::ssize(_currentAvailableSpeeds) - 1);
    if (!_glowOnIncreasedSpeed) return;
    Engine::Tweens::KillTarget(_glowOnIncreasedSpeed.Get());
    // The slowest speed has no glow. With 0.25 per step, index 2 fades to 0.5. The fade runs in
    // unscaled time, so the speed just set doesn't change its length.
    Engine::Animate(*_glowOnIncreasedSpeed, &Engine::Image::Alpha, &Engine::Image::SetAlpha, _glowPerSpeedup * static_cast<float>(index), 0.25f)
        .SetUnscaled();
}

void GameSpeedController::OnSpeedupButtonClicked() {
    int count = static_cast<int>(_currentAvailableSpeeds.size());
    if (count > 1) {
        ChangeCurrentSpeed((_currentSpeedupIndex + 1) % count);
        bool isFastest = _currentSpeedupIndex == count - 1;
        // Stores 0 for the fastest, so that a faster speed offered later is selected by itself.
        // ChangeCurrentSpeed doesn't store a choice, so automatic changes don't overwrite it with
        // a slower speed.
        if (_chosenSpeed) _chosenSpeed->SetValue(isFastest ? 0 : _currentAvailableSpeeds[_currentSpeedupIndex]);
        return;
    }
    // Reached only with fewer than two speeds. A bubble that is still visible isn't opened again.
    if (!_currentLockedBubble || !_currentLockedBubble->IsVisible()) _currentLockedBubble = ShowBubble(_lockedInfoBubble);
}

GameSpeedController::Bubble GameSpeedController::ShowBubble(const BubbleDefinition& definition) {
    auto* bubbles = definition ? AGame::Service<Orvo::InfoBubbles::InfoBubbleManager>() : nullptr;
    return bubbles ? bubbles->ShowBubble(definition.Get(), _bubbleRoot ? *_bubbleRoot : GetTransform(), _bubblePreferredPlacement) : nullptr;
}

void GameSpeedController::CheckForHintOnWaveStarted(int waveIndex) {
    bool isTime = waveIndex + 1 == _hintWaveNumber && CurrentRunInstance()->IsStageCleared() && _currentSpeedupIndex == 0;
    auto* windows = isTime && _hintInfoBubble ? AGame::Service<WindowManager>() : nullptr;
    if (!windows) return;
    _windowSubscriptions.Listen(windows->WindowEventSignal, {this, &GameSpeedController::OnWindowEvent});
    ShowHint();
}

void GameSpeedController::ShowHint() {
    _currentHintBubble = ShowBubble(_hintInfoBubble);
    if (_currentHintBubble) _hintSubscriptions.Listen(_currentHintBubble->VisibilityChanged, {this, &GameSpeedController::OnHintVisibilityChanged});
}

// Reached when the bubble disappears other than through HideHint, which stops listening first. The
// hint is then over and doesn't return after a window closes.
void GameSpeedController::OnHintVisibilityChanged(bool visible) {
    if (!visible) EndHint();
}

void GameSpeedController::EndHint() {
    _windowSubscriptions.End();
    HideHint();
}

void GameSpeedController::HideHint() {
    // Must come before HideBubble. Its visibility signal could otherwise call EndHint, which ends
    // the window subscription and would keep the hint from returning.
    _hintSubscriptions.End();
    if (Bubble hint = std::exchange(_currentHintBubble, nullptr)) hint->HideBubble();
}

// Hides the hint while a window is open.
void GameSpeedController::OnWindowEvent(WindowEventType type, Orvo::View::WindowDetail*) {
    auto* windows = AGame::Service<WindowManager>();
    // Acts only while exactly one window is listed. With more of them, the hint has to stay hidden
    // until the last one closes.
    if (!windows || windows->OpenedWindows().size() != 1) return;
    if (type == WindowEventType::Opening) HideHint();
    else if (type == WindowEventType::Closing && !_currentHintBubble) ShowHint();
}

void GameSpeedController::Describe(Engine::TypeBuilder<GameSpeedController>& type) {
    using Self = GameSpeedController;
    type.Base<AViewBehaviour>();
    type.Field<&Self::_speedConfig>().Needed();
    type.Fields<&Self::_chosenSpeed, &Self::_speedupText, &Self::_speedupButton, &Self::_glowOnIncreasedSpeed, &Self::_glowPerSpeedup,
                &Self::_bubbleRoot, &Self::_maxSpeedToggle, &Self::_bubblePreferredPlacement, &Self::_lockedInfoBubble, &Self::_hintInfoBubble,
                &Self::_hintStageIndex, &Self::_hintWaveNumber>();
}

}  // namespace Entities::Level
