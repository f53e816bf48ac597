/*
 * Turns skills of finished runs into cards that later runs of the season start with. The end of a
 * run leads to SaveQuestion, which copies the run's skills, draws the offered cards from them and
 * saves both. AskForCard then reads this saved question, opens the window and waits until it
 * closes. Storing a card or answering the window empties the question, so the save data decides
 * whether the player is asked again.
 */
#include "liveops/challenges/TrialCardModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/json/JsonUtils.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowDetail.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Seasonality {

using Level::ASkillInstance;
using Level::SkillInstances;
using Orvo::Core::AGame;

// Copies the skill, because a run changes its own skills.
static std::shared_ptr<ASkillInstance> CopyOf(const ASkillInstance& card) { return Orvo::Utils::JsonUtils::JsonCopy(card); }
static SkillInstances CopyOf(const SkillInstances& cards) {
    SkillInstances copies;
    for (const auto& card : cards) copies.push_back(CopyOf(*card));
    return copies;
}
// Leaves out skills that this version of the game doesn't know.
static SkillInstances ValidOf(SkillInstances saved) {
    // The null check comes first, because IsValid is called through the pointer. The list is
    // passed by value, so the saved list keeps its entries.
    std::erase_if(saved, [](const auto& card) { return !card || !card->IsValid(); });
    return saved;
}

bool TrialCardModuleSaveData::Contains(const Level::ASkillDefinition* skill) const {
    // Compares definitions and not instances, so two instances of the same skill count as one
    // card.
    return std::ranges::any_of(_storedCards, [&](const auto& card) { return card && card->Definition() == skill; });
}

bool TrialCardModuleSaveData::TryAddCard(std::shared_ptr<ASkillInstance> card) {
    if (Contains(card->Definition())) return false;
    // Must come before the move, which leaves card null. OnRegistered does the same for cards that
    // are already in the list.
    RegisterNode(card.get());
    _storedCards.push_back(std::move(card));
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    return true;
}

// Two empty lists mark the question as answered, and the default argument then sets the reroll
// count back to 0.
void TrialCardModuleSaveData::SetQuestion(SkillInstances runSkills, SkillInstances choices, int rerollsUsed) {
    _runSkills = std::move(runSkills);
    _choices = std::move(choices);
    _rerollsUsed = rerollsUsed;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

const SkillInstances& TrialCardModule::StoredCards() const { return SavedData<TrialCardModuleSaveData>().StoredCards(); }

bool TrialCardModule::IsAllowed(const Level::ASkillDefinition& skill) const {
    if (SavedData<TrialCardModuleSaveData>().Contains(&skill)) return false;
    return _allowedCardTypes.empty() || std::ranges::count(_allowedCardTypes, skill.Type()) > 0;
}

// Splits the run's skills into new ones and ones from shown, and draws new ones first. For
// example, with a _choiceCount of 3, two new skills and three shown ones, the result has both new
// skills and one shown skill.
SkillInstances TrialCardModule::PickRandomChoices(const SkillInstances& runSkills, const SkillInstances& shown) const {
    auto contains = [](const SkillInstances& skills, const std::shared_ptr<ASkillInstance>& skill) {
        return std::ranges::any_of(skills, [&](const auto& other) { return other->Definition() == skill->Definition(); });
    };
    SkillInstances newCards, shownBefore;
    for (const auto& skill : runSkills) {
        // Checks both lists, so that a skill that occurs twice in the run is offered only once.
        if (!skill->Definition() || !IsAllowed(*skill->Definition()) || contains(newCards, skill) || contains(shownBefore, skill)) continue;
        (contains(shown, skill) ? shownBefore : newCards).push_back(skill);
    }
    // Shown skills alone are no new offer, so the result is empty even if shownBefore has entries.
    if (newCards.empty()) return {};
    auto draw = [](const SkillInstances& from, int count) {
        return Orvo::Utils::RandomHelper::RandomItems(from, std::clamp(count, 0, static_cast<int>(from.size())));
    };
    SkillInstances choices = draw(newCards, _choiceCount);
    std::ranges::copy(draw(shownBefore, _choiceCount - static_cast<int>(choices.size())), std::back_inserter(choices));
    return choices;
}

bool TrialCardModule::TryStoreCard(const ASkillInstance& card) {
    auto* data = HasCapacity() ? GetOrCreateSaveData<TrialCardModuleSaveData>() : nullptr;
    if (!data || !data->TryAddCard(CopyOf(card))) return false;
    // Runs only after the card was added, so a refused card leaves the question open. It also
    // prevents a second question if the game is closed before the window has returned its result.
    data->SetQuestion({}, {});
    DispatchStateChanged();
    return true;
}

// For example, if 2 rerolls are saved and _maxRerollsPerRun is 1, the result is 0 and not -1.
int TrialCardModule::RerollsLeft() const { return std::max(_maxRerollsPerRun - SavedData<TrialCardModuleSaveData>().RerollsUsed(), 0); }

void TrialCardModule::Reroll(const SkillInstances& choices) {
    // Passes on the skills of the run unchanged, because the next reroll draws from them again.
    if (auto* data = TryGetSaveData<TrialCardModuleSaveData>()) data->SetQuestion(data->RunSkills(), choices, data->RerollsUsed() + 1);
}

// Adds the cards only on the first floor, because the player keeps them on later floors.
void TrialCardModule::OnRunStarting(Level::RunInstance& run) {
    auto* skills = AGame::Service<Level::SkillManager>();
    if (!skills || run.LevelContext().BeginsInBattle()) return;
    for (const auto& card : SkillInstances(StoredCards())) {
        if (card && card->IsValid()) skills->AddSkill(CopyOf(*card), false);
    }
}

void TrialCardModule::SaveQuestion(const Level::RunInstance& run) {
    auto* data = IsInProgress() && HasCapacity() ? GetOrCreateSaveData<TrialCardModuleSaveData>() : nullptr;
    if (!data) return;
    // Draws from the copies, so the offered cards don't change with the run's own skills.
    SkillInstances skills = CopyOf(run.CurrentSkills()), choices = PickRandomChoices(skills);
    data->SetQuestion(std::move(skills), std::move(choices));
}

// Saves the offered cards together with the result of the run, because the player may close the game before the window opens.
Engine::Task<> TrialCardModule::OnRunFinished(std::shared_ptr<Level::RunInstance> run) {
    SaveQuestion(*run);
    _lastFinishedRun = run;
    co_return;
}

Engine::Task<> TrialCardModule::OnRunLevelClosed(std::shared_ptr<Level::RunInstance> run) {
    // A finished run already has its question, which may even be answered. Saving it again would
    // offer cards a second time and reset the rerolls.
    if (_lastFinishedRun.lock() != run) SaveQuestion(*run);  // the run was closed without a result
    return AskForCard();
}

SkillInstances TrialCardModule::PendingChoices() const {
    return IsInProgress() && HasCapacity() ? ValidOf(SavedData<TrialCardModuleSaveData>().Choices()) : SkillInstances();
}

Engine::Task<> TrialCardModule::AskForCard(Engine::Ref<TrialCardModule> module) {
    SkillInstances choices = module->PendingChoices();
    if (choices.empty()) co_return;
    if (!module->_choiceWindow) co_return Debug::LogWarning(fmt::format("[TrialCardModule] No choice window assigned on {}.", module->UniqueID()));
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    // More than one hook can ask about the same run. A later call only waits for the open window,
    // and the call that opened it handles the answer.
    if (auto* openWindow = windows ? windows->GetOpenedWindow(*module->_choiceWindow) : nullptr) {
        co_await openWindow->WaitForClosed();
        co_return;
    }
    SkillInstances runSkills = ValidOf(module->TryGetSaveData<TrialCardModuleSaveData>()->RunSkills());
    auto* window = module->_choiceWindow->OpenWindow(TrialCardChoiceContext{module, std::move(choices), std::move(runSkills)});
    if (!window) co_return;
    Orvo::View::WindowReturnData answer = co_await window->WaitForClosed();
    // If there is no result, the game has closed the window, for example because the player has quit. Then the question is kept for later.
    bool isAnswered = module && answer.TryCastResult<TrialCardChoiceResult>();
    // Checks the module again, because it may be gone after the wait.
    if (auto* data = isAnswered ? module->TryGetSaveData<TrialCardModuleSaveData>() : nullptr) data->SetQuestion({}, {});
}

void TrialCardModuleSaveData::Describe(Engine::TypeBuilder<TrialCardModuleSaveData>& type) {
    type.SaveName("TrialCardModuleSaveData").Base<ASeasonModuleSaveData>();
    type.Saved<&TrialCardModuleSaveData::_storedCards, &TrialCardModuleSaveData::_runSkills, &TrialCardModuleSaveData::_choices>();
    // A negative count would give extra rerolls: with a maximum of 1, a count of -1 would leave 2.
    type.Saved<&TrialCardModuleSaveData::_rerollsUsed>().AtLeast(0);
}
void TrialCardModule::Describe(Engine::TypeBuilder<TrialCardModule>& type) {
    using Self = TrialCardModule;
    type.SaveName("TrialCardModule").Base<UniqueSeasonModule>();
    type.Fields<&Self::_maxStoredCards, &Self::_choiceCount, &Self::_allowedCardTypes, &Self::_maxRerollsPerRun>();
    type.Field<&Self::_choiceWindow>().Needed();
}

}  // namespace Entities::Seasonality
