#include "liveops/challenges/TrialCardModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/json/JsonUtils.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowDetail.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Seasonality {

using Level::ASkillInstance;
using Level::SkillInstances;
using Orvo::Core::AGame;

// Copies the skill, because a run changes its own skills.
static std::shared_ptr<ASkillInstance> CopyOf(const ASkillInstance& card) { return Orvo::Utils::JsonUtils::JsonCopy(card); }

bool TrialCardModuleSaveData::Contains(const Level::ASkillDefinition* skill) const {
    return std::ranges::any_of(_storedCards, [&](const auto& card) { return card && card->Definition() == skill; });
}

bool TrialCardModuleSaveData::TryAddCard(std::shared_ptr<ASkillInstance> card) {
    if (Contains(card->Definition())) return false;
    RegisterNode(card.get());
    _storedCards.push_back(std::move(card));
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    return true;
}

const SkillInstances& TrialCardModule::StoredCards() const {
    static const SkillInstances none;
    auto* data = TryGetSaveData<TrialCardModuleSaveData>();
    return data ? data->StoredCards() : none;
}

bool TrialCardModule::IsAllowed(const Level::ASkillDefinition& skill) const {
    auto* data = TryGetSaveData<TrialCardModuleSaveData>();
    return (_allowedCardTypes.empty() || std::ranges::count(_allowedCardTypes, skill.Type())) && !(data && data->Contains(&skill));
}

SkillInstances TrialCardModule::PickRandomChoices(const SkillInstances& runSkills, const SkillInstances& shown) const {
    auto isIn = [](const SkillInstances& skills, const std::shared_ptr<ASkillInstance>& skill) {
        return std::ranges::any_of(skills, [&](const auto& other) { return other->Definition() == skill->Definition(); });
    };
    SkillInstances fresh, seen;
    for (const auto& skill : runSkills) {
        if (!skill->Definition() || !IsAllowed(*skill->Definition()) || isIn(fresh, skill) || isIn(seen, skill)) continue;
        (isIn(shown, skill) ? seen : fresh).push_back(skill);
    }
    if (fresh.empty()) return {};
    auto draw = [](const SkillInstances& from, int count) {
        return Orvo::Utils::RandomHelper::RandomItems(from, std::clamp(count, 0, static_cast<int>(from.size())));
    };
    SkillInstances choices = draw(fresh, _choiceCount);
    std::ranges::copy(draw(seen, _choiceCount - static_cast<int>(choices.size())), std::back_inserter(choices));
    return choices;
}

bool TrialCardModule::TryStoreCard(const ASkillInstance& card) {
    auto* data = HasCapacity() ? GetOrCreateSaveData<TrialCardModuleSaveData>() : nullptr;
    if (!data || !data->TryAddCard(CopyOf(card))) return false;
    DispatchStateChanged();
    return true;
}

// Adds the cards only on the first floor, because the player keeps them on later floors.
void TrialCardModule::OnRunStarting(Level::RunInstance& run) {
    auto* skills = AGame::Service<Level::SkillManager>();
    if (!skills || run.LevelContext().BeginsInBattle()) return;
    for (const auto& card : SkillInstances(StoredCards())) {
        if (card && card->IsValid()) skills->AddSkill(CopyOf(*card), false);
    }
}

Engine::Task<> TrialCardModule::OnRunLevelClosed(std::shared_ptr<Level::RunInstance> run) { return OfferCards(this, std::move(run)); }

Engine::Task<> TrialCardModule::OfferCards(Engine::Ref<TrialCardModule> module, std::shared_ptr<Level::RunInstance> run) {
    if (!module->IsInProgress() || !module->HasCapacity()) co_return;
    if (!module->_choiceWindow) co_return Debug::LogWarning(fmt::format("[TrialCardModule] No choice window assigned on {}.", module->UniqueID()));
    TrialCardChoiceContext context{module, module->PickRandomChoices(run->CurrentSkills()), run->CurrentSkills()};
    if (context.Choices.empty()) co_return;
    if (auto* window = module->_choiceWindow->OpenWindow(std::move(context))) co_await window->WaitForClosed();
}

void TrialCardModuleSaveData::Describe(Engine::TypeBuilder<TrialCardModuleSaveData>& type) {
    type.SaveName("TrialCardModuleSaveData").Base<ASeasonModuleSaveData>();
    type.Saved<&TrialCardModuleSaveData::_storedCards>();
}
void TrialCardModule::Describe(Engine::TypeBuilder<TrialCardModule>& type) {
    using Self = TrialCardModule;
    type.SaveName("TrialCardModule").Base<UniqueSeasonModule>();
    type.Fields<&Self::_maxStoredCards, &Self::_choiceCount, &Self::_allowedCardTypes, &Self::_maxRerollsPerRun, &Self::_choiceWindow>();
}

}  // namespace Entities::Seasonality
