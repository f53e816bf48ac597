#include "game/level/draft/progression/PlayerLevelController.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "game/level/draft/progression/InGameLevelDefinition.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Core::Log;
using Orvo::Currencies::CurrencyPocket;
using Orvo::Currencies::ICurrencyManager;

void PlayerLevelController::Initialize(RunInstance& run) {
    Terminate();
    _run = run.shared_from_this();
    _runEnd = {};
    const ALevelContext& context = run.LevelContext();
    InGameLevelDefinition* ofStage = context.OverrideInGameLevelingDefinition();
    _levelDefinition = ofStage ? ofStage : _defaultInGameLevelDefinition.Get();
    const ALevelFlowDefinition* flow = context.LevelFlowDefinition();
    _stageXpPool = flow && context.StageDefinition() ? flow->GetTotalXp(context.StageDefinition()->UnitPresets(), context.StageNumber() - 1) : 0;

    if (CurrencyPocket* pocket = XpPocket()) pocket->SignalOnCurrencyChange.AddListener({this, &PlayerLevelController::OnXpChanged});
    else Debug::LogError(Log::I(this) + "Currency manager not found", this);
    if (auto* skills = AGame::Service<SkillManager>()) {
        skills->SkillChoiceInProgressChangedSignal().AddListener({this, &PlayerLevelController::OnSkillChoiceInProgressChanged});
        _isSkillChoiceInProgress = skills->IsSkillChoiceInProgress();
    } else {
        Debug::LogError(Log::I(this) + "Skill manager not found", this);
    }
    UpdateState();
}

void PlayerLevelController::Terminate() {
    _runEnd.request_stop();
    if (CurrencyPocket* pocket = XpPocket()) pocket->SignalOnCurrencyChange.RemoveListener({this, &PlayerLevelController::OnXpChanged});
    if (auto* skills = AGame::Service<SkillManager>()) {
        skills->SkillChoiceInProgressChangedSignal().RemoveListener({this, &PlayerLevelController::OnSkillChoiceInProgressChanged});
    }
    _levelDefinition = nullptr;
    _run = nullptr;
}

CurrencyPocket* PlayerLevelController::XpPocket() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies ? currencies->GetCurrencyPocket(_playerXpCurrencyDefinition.Get()) : nullptr;
}

void PlayerLevelController::OnSkillChoiceInProgressChanged() {
    auto* skills = AGame::Service<SkillManager>();
    _isSkillChoiceInProgress = skills && skills->IsSkillChoiceInProgress();
    _stateChanged.Dispatch();
}

void PlayerLevelController::OnXpChanged(CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) {
    if (_isCheckingLevelUp) UpdateState();
    else LevelUpRoutine(_runEnd.get_token());
}

// Several levels that were won at once are taken one after the other, each with a choice of its own.
Engine::Task<> PlayerLevelController::LevelUpRoutine(std::stop_token run) {
    struct Checking {
        bool& isOn;
        explicit Checking(bool& flag) : isOn(flag) { isOn = true; }
        ~Checking() { isOn = false; }
    } checking(_isCheckingLevelUp);

    while (TryLevelUp()) {
        UpdateState();
        co_await Engine::NextFrame();
        if (float pause = _levelDefinition->SecondsBetweenLevels(); pause > 0) co_await Engine::Seconds(pause);
    }
    UpdateState();
}

bool PlayerLevelController::TryLevelUp() {
    auto* skills = AGame::Service<SkillManager>();
    const LevelSkillChoiceEntry* choice = SkillChoice();
    if (!choice || !skills) return false;
    auto rise = [this] { return ++_run->PlayerInGameLevel, true; };
    if (!Orvo::Currencies::TryBuy({_levelDefinition->GetRequiredXpForLevel(_run->PlayerInGameLevel, _stageXpPool)}, rise)) return false;
    skills->OpenSkillChoiceWindow(choice->BuildWindowContext(), "", true);
    return true;
}

const LevelSkillChoiceEntry* PlayerLevelController::SkillChoice() const {
    if (!_run || !_levelDefinition || _run->PlayerInGameLevel >= _levelDefinition->MaximalLevel()) return nullptr;
    return _run->LevelContext().SkillChoices().Get(LevelSkillChoiceTrigger::OnLevelUp);
}

void PlayerLevelController::UpdateState() {
    if (!_run) return;
    _playerLevel = _run->PlayerInGameLevel;
    _canLevelUp = SkillChoice();
    int required = _levelDefinition ? _levelDefinition->GetRequiredXpForLevel(_playerLevel, _stageXpPool).Value() : 0;
    const CurrencyPocket* pocket = XpPocket();
    _xpProgress = pocket && required > 0 ? static_cast<float>(pocket->Value()) / static_cast<float>(required) : 0;
    _stateChanged.Dispatch();
}

void PlayerLevelController::Describe(Engine::TypeBuilder<PlayerLevelController>& type) {
    type.Field("defaultInGameLevelDefinition", &PlayerLevelController::_defaultInGameLevelDefinition);
    type.Field("playerXpCurrencyDefinition", &PlayerLevelController::_playerXpCurrencyDefinition);
}
static const Engine::Described<PlayerLevelController> described;

}  // namespace Entities::Level
