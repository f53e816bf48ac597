#include "game/level/view/skills/SkillChoiceWindow.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/view/feedback/HealthBars.h"
#include "game/startup/Vibrator.h"

namespace Entities::Level {

using Orvo::Core::AGame;

namespace {

constexpr double Moment = 0.5;
constexpr const char* RevealLocation = "elite_skill_reveal_unlock";
constexpr const char* CardLocation = "LegendarySkillCard";

SkillManager& Skills() { return *AGame::Service<SkillManager>(); }
AutoPlayManager* AutoPlay() { return AGame::Service<AutoPlayManager>(); }
// Each comes a moment after the one before.
void Deal(Engine::Transform& card, int place) {
    constexpr float Pause = 0.08f, Length = 0.3f;
    Engine::Tweens::KillTarget(&card);
    card.SetLocalScale({0, 0, 1});
    Engine::Scale(card, {1, 1, 1}, Length).SetDelay(Pause * static_cast<float>(place)).SetEase(Engine::Ease::OutBack).SetUnscaled();
}

bool IsAutoPlayActive() { return AutoPlay() && AutoPlay()->IsAutoPlayActiveForCurrentRun(); }

}  // namespace

void SkillChoiceWindowController::RefreshEnoughRerollToggle() {
    if (_rerollController) _rerollController->RefreshEnoughRerollToggle();
}

void SkillChoiceWindowController::PrepareToOpenWindow(Context& context) {
    for (const auto& claimed : _claimedCards) {
        if (claimed.Card) claimed.Card->SetVisible(true);
    }
    _claimedCards.clear();
    _selectedSkills.clear();
    _claimedAll = _closing = false;
    _currentRoundIndex = _numChoicesMadeWithinRound = 0;

    const SkillConfig& config = *Skills().Config();
    _lock.Initialize(context.RequireVideoAd, config, {this, &SkillChoiceWindowController::OnLockOpened},
                     {this, &SkillChoiceWindowController::OnWatching});
    _reveal.Initialize(context.SkillChoiceType == SkillChoiceType::EliteReveal);
    if (_takeAllButton) _takeAllButton->SetPurchaseCost(config.EliteSkillChoiceTakeAllCost);
    _skillDisplays.TryFindAndIncludeExistingObjects();
    _skillDisplays.UpdateActiveStates(context.SkillOptionCount);
    ListenToControls(true);
    ShowRound();
    ShowSelectedSkills();
    SetInteractable(false);

    Skills().IncrementSkillChoiceIndex();
    DealCards(Skills().GetSkillGenerationParams(context.SkillChoiceType));
    LevelScene* scene = CurrentLevel::Scene();
    if (_playerHealthBar && scene && scene->PlayerController()) _playerHealthBar->Initialize(*scene->PlayerController());
    RunInstance* run = CurrentLevel::Run();
    if (_rerollController) _rerollController->Initialize(run, _skillChoiceTutorialFlag.Get(), context.SkillChoiceType);
    std::optional<AccumulatedAffinity> weakness = run ? run->MostSignificantWeakness() : std::nullopt;
    SetToggle(_hasWeaknessToggle, weakness.has_value(), true);
    if (weakness && _mostSignificantWeaknessView) _mostSignificantWeaknessView->ApplyPresets(&weakness->DamageType->Visual());
    ShowWhetherTimeRuns();
    ResetTime();
}

void SkillChoiceWindowController::OnWindowOpened() {
    WindowController::OnWindowOpened();
    if (_closing) return;
    SetInteractable(true);
    StartTime();
}

void SkillChoiceWindowController::OnWindowClosing() {
    WindowController::OnWindowClosing();
    _cardFlights.Start(_claimedCards);
}

// Others may have closed it first: then neither a next round nor the end is still to come.
void SkillChoiceWindowController::OnWindowClosed(bool onPreload) {
    WindowController::OnWindowClosed(onPreload);
    _countdown.Cancel();
    std::exchange(_next, {}).Cancel();
    ListenToControls(false);
    _lock.Terminate();
}

void SkillChoiceWindowController::ListenToControls(bool listen) {
    for (SkillChoicePurchaseController& card : _skillDisplays.Items())
        Listen(card.SignalSkillPurchased, listen, this, &SkillChoiceWindowController::OnSkillPurchased);
    if (_rerollController) {
        Listen(_rerollController->SignalRerolled, listen, this, &SkillChoiceWindowController::OnRerolled);
        Listen(_rerollController->SignalRerollFailed, listen, this, &SkillChoiceWindowController::OnPurchaseFailed);
        Listen(_rerollController->SignalVideoStarted, listen, this, &SkillChoiceWindowController::OnVideoStarted);
        Listen(_rerollController->SignalVideoClosed, listen, this, &SkillChoiceWindowController::OnVideoClosed);
        if (!listen) _rerollController->Teardown();
    }
    if (_takeAllButton) {
        Listen(_takeAllButton->SignalOnPurchaseSuccess, listen, this, &SkillChoiceWindowController::OnTakeAllPurchased);
        Listen(_takeAllButton->SignalOnPurchaseFailed, listen, this, &SkillChoiceWindowController::OnPurchaseFailed);
    }
    if (AutoPlay()) Listen(AutoPlay()->AutoPlayActiveChanged(), listen, this, &SkillChoiceWindowController::OnAutoPlayActiveChanged);
}

// What is shown

void SkillChoiceWindowController::SetInteractable(bool interactable) {
    _countdown.SetPaused(!interactable);
    for (SkillChoicePurchaseController& card : _skillDisplays.Items()) card.SetInteractable(interactable);
    if (_rerollController) _rerollController->SetInteractable(interactable);
    if (_takeAllButton && _takeAllButton->PurchaseButton()) _takeAllButton->PurchaseButton()->SetInteractable(interactable);
    _lock.SetInteractable(interactable);
    SetToggle(_toggleInteractable, interactable);
}

void SkillChoiceWindowController::ShowRound() {
    const SkillChoiceWindowContext& context = CurrentContext();
    SetText(_roundDisplayText, fmt::format("{}/{}", _currentRoundIndex + 1, context.RoundCount));
    SetText(_choiceCountDisplayText, fmt::format("{}/{}", _numChoicesMadeWithinRound, context.ChoicesPerRound));
}

void SkillChoiceWindowController::ShowSelectedSkills() {
    if (!_selectedSkillDisplays.Parent()) return;
    _selectedSkillDisplays.UpdateActiveStates(static_cast<int>(_selectedSkills.size()));
    for (int i = 0; i < std::ssize(_selectedSkills); ++i) {
        if (_selectedSkillDisplays[i].Skill() != _selectedSkills[i]) _selectedSkillDisplays[i].SetSkill(_selectedSkills[i]);
    }
}

std::vector<SkillChoicePurchaseController*> SkillChoiceWindowController::ShownCards() {
    std::vector<SkillChoicePurchaseController*> cards;
    for (int i = 0; i < std::min<int>(std::ssize(_currentGeneratedSkills), _skillDisplays.Count()); ++i) {
        if (_skillDisplays[i].Skill()) cards.push_back(&_skillDisplays[i]);
    }
    return cards;
}

void SkillChoiceWindowController::DealCards(const SkillGenerationParams& params) {
    int count = CurrentContext().SkillOptionCount;
    _currentGeneratedSkills = Skills().GenerateChoiceBundle(count, params);
    bool isFaceDown = _reveal.IsRevealing();
    if (isFaceDown) _reveal.Begin(Skills());
    for (int i = 0; i < count; ++i) {
        SkillChoicePurchaseController& card = _skillDisplays[i];
        bool isPart = i < std::ssize(_currentGeneratedSkills);
        card.SetAvailable(isPart);
        if (!isPart) continue;
        const auto& skill = _currentGeneratedSkills[i];
        if (isFaceDown) skill->OverrideAdRequirement(!_reveal.IsNextFree());
        card.SetVisible(true);
        card.SetSkill(skill);
        card.SetClaimable(true);
        card.SetRevealedState(!isFaceDown, true);
        card.SetAdLocationId(isFaceDown ? RevealLocation : CardLocation);
        Deal(card.GetTransform(), i);
    }
    Orvo::Render::PrerenderManager::Prepare(GetObject());
    if (!isFaceDown && std::ranges::any_of(_currentGeneratedSkills, &ASkillInstance::RequiresAd)) Global::Vibrator::VibratePeek();
    if (!_currentGeneratedSkills.empty()) return;
    Debug::LogWarning("No skills were generated for skill choice.", this);
    CloseSoon();
}

// Taking cards

bool SkillChoiceWindowController::IsClaimed(const std::shared_ptr<ASkillInstance>& skill) const {
    return std::ranges::find(_claimedCards, skill, &SkillCardFlights::ClaimedCard::Skill) != _claimedCards.end();
}

void SkillChoiceWindowController::Claim(SkillChoicePurchaseController& card) {
    std::shared_ptr<ASkillInstance> skill = card.Skill();
    _claimedCards.push_back({skill, &card});
    Skills().AddSkill(skill, true);
    Skills().Choices().FulfilOpen();
}

void SkillChoiceWindowController::OnSkillPurchased(SkillChoicePurchaseController& card) {
    if (_closing || !card.Skill() || IsClaimed(card.Skill())) return;
    Claim(card);
    _selectedSkills.push_back(card.Skill());
    ++_numChoicesMadeWithinRound;
    ShowSelectedSkills();
    ShowRound();
    if (_reveal.IsRevealing()) return OnEliteRevealed();

    int possible = std::min<int>(CurrentContext().ChoicesPerRound, std::ssize(_currentGeneratedSkills));
    if (_numChoicesMadeWithinRound < possible) return;
    if (_currentRoundIndex < CurrentContext().RoundCount - 1) _next = DealNextRound();
    else CloseSoon();
}

void SkillChoiceWindowController::OnEliteRevealed() {
    RevealingSkillChoiceState next = _reveal.Advance(Skills(), _numChoicesMadeWithinRound, static_cast<int>(_currentGeneratedSkills.size()),
                                                     CurrentContext().ChoicesPerRound);
    bool canReveal = next != RevealingSkillChoiceState::AllRevealed;
    for (SkillChoicePurchaseController* card : ShownCards()) {
        if (IsSelected(card->Skill())) {
            card->SetInteractable(false);
            continue;
        }
        card->Skill()->OverrideAdRequirement(canReveal && !_reveal.IsNextFree());
        card->RefreshRequireAd();
        if (!canReveal) card->SetClaimable(false);
    }
    if (next == RevealingSkillChoiceState::BonusAutoReveal) {
        for (SkillChoicePurchaseController* card : ShownCards()) {
            if (IsClaimed(card->Skill())) continue;
            card->ClaimSkill();
            Claim(*card);
            break;
        }
    }
    if (!canReveal || IsAutoPlayActive()) _countdown.Cancel();
    if (!IsAutoPlayActive()) return;
    if (next == RevealingSkillChoiceState::BonusManualReveal) StartTime();
    else _countdown.StartQuietly(AutoPlay()->Settings().EliteRevealCloseDelay, {this, &SkillChoiceWindowController::CloseSoon});
}

Engine::Task<> SkillChoiceWindowController::DealNextRound() {
    SetInteractable(false);
    if (_rerollController) _rerollController->RefreshAvailability();
    _numChoicesMadeWithinRound = 0;
    ++_currentRoundIndex;
    co_await Engine::UnscaledSeconds(Moment);
    Skills().IncrementSkillChoiceIndex();
    DealCards(Skills().GetSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp));
    ShowRound();
    if (_closing) co_return;
    SetInteractable(false);
    co_await Engine::UnscaledSeconds(Moment);
    SetInteractable(true);
    ResetTime();
    StartTime();
}

void SkillChoiceWindowController::OnRerolled() {
    if (_closing) return;
    ResetTime();
    DealCards(Skills().GetRerollSkillGenerationParams(CurrentContext().SkillChoiceType));
    if (!_closing) StartTime();
    _rerollController->RefreshEnoughRerollToggle();
    _rerollController->RefreshAvailability();
}

void SkillChoiceWindowController::OnPurchaseFailed() {
    if (_animationController) _animationController->Play();
}

void SkillChoiceWindowController::OnTakeAllPurchased() {
    for (SkillChoicePurchaseController* card : ShownCards()) {
        if (IsClaimed(card->Skill())) continue;
        card->ClaimSkill();
        Claim(*card);
    }
    _claimedAll = true;
    CloseSoon();
}

void SkillChoiceWindowController::CloseSoon() {
    if (std::exchange(_closing, true)) return;
    SetInteractable(false);
    _countdown.Cancel();
    _next = CloseAfterAMoment();
}

// A window that is still opening refuses to close.
Engine::Task<> SkillChoiceWindowController::CloseAfterAMoment() {
    co_await Engine::UnscaledSeconds(Moment);
    if (State() == WindowState::Opening) co_await Engine::While([this] { return State() == WindowState::Opening; });
    CloseWindow(SkillChoiceWindowResult{_selectedSkills, _claimedAll, _cardFlights.GetDuration(_claimedCards)});
}

// The time to choose

float SkillChoiceWindowController::TimeToChoose() const {
    constexpr float WithoutAutoPlay = 5;
    return _lock.IsLocked() ? _lock.Duration() : AutoPlay() ? AutoPlay()->CountdownTime() : WithoutAutoPlay;
}

void SkillChoiceWindowController::StartTime() {
    _countdown.Cancel();
    if (_lock.IsLocked() || IsAutoPlayActive()) _countdown.Start(TimeToChoose(), *this, {this, &SkillChoiceWindowController::OnTimeOver});
}

void SkillChoiceWindowController::OnTimeOver() {
    if (_lock.IsLocked() || !IsAutoPlayActive()) CloseSoon();
    else TakeAutomatically();
}

void SkillChoiceWindowController::OnLockOpened() {
    Skills().Choices().UnlockOpen();
    ShowWhetherTimeRuns();
    ResetTime();
    StartTime();
}

void SkillChoiceWindowController::ShowWhetherTimeRuns() { SetToggle(_countdownToggle, _lock.IsLocked() || IsAutoPlayActive(), true); }

void SkillChoiceWindowController::OnAutoPlayActiveChanged() {
    ShowWhetherTimeRuns();
    ResetTime();
    StartTime();
}

// What the game takes by itself costs nothing. Where it finds nothing that it may take, the level must go on all the same.
void SkillChoiceWindowController::TakeAutomatically() {
    int round = _currentRoundIndex, taken = 0;
    int most = _reveal.IsRevealing() ? 1 : CurrentContext().ChoicesPerRound - _numChoicesMadeWithinRound;
    for (; taken < most && !_closing && round == _currentRoundIndex; ++taken) {
        std::vector<SkillChoicePurchaseController*> cards = ShownCards();
        std::erase_if(cards, [&](auto* card) { return IsClaimed(card->Skill()) || card->Skill()->RequiresAd(); });
        auto chosen = cards.begin();
        if (!_reveal.IsRevealing()) {
            SkillInstances open;
            for (auto* card : cards) open.push_back(card->Skill());
            chosen = std::ranges::find(cards, AutoPlay()->GetAutoChoiceSkill(open), &SkillChoicePurchaseController::Skill);
        }
        if (chosen == cards.end()) break;
        (*chosen)->ClaimSkill();
        OnSkillPurchased(**chosen);
    }
    if (taken == 0) CloseSoon();
}

#define WINDOW(name) type.Field(#name, &SkillChoiceWindowController::_##name);
void SkillChoiceWindowController::Describe(Engine::TypeBuilder<SkillChoiceWindowController>& type) {
    type.Base<BaseWindowController>();
    WINDOW(skillDisplays) WINDOW(selectedSkillDisplays) WINDOW(rerollController) WINDOW(skillChoiceTutorialFlag)
    type.Field("takeAllButton", &SkillChoiceWindowController::_takeAllButton).FormerName("adTakeAllButton");
    WINDOW(countdown) WINDOW(lock) WINDOW(reveal) WINDOW(cardFlights) WINDOW(playerHealthBar) WINDOW(mostSignificantWeaknessView)
    type.Field("countdownToggle", &SkillChoiceWindowController::_countdownToggle);
    WINDOW(hasWeaknessToggle) WINDOW(toggleInteractable) WINDOW(roundDisplayText) WINDOW(choiceCountDisplayText)
    WINDOW(animationController)
}
#undef WINDOW
static const Engine::Described<SkillChoiceWindowController> described;

}  // namespace Entities::Level
