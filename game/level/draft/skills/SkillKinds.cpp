/*
 * Implements the kinds of cards that can be offered: instant actions, passive bonuses, tower
 * upgrades and new towers. A definition first reports a weight through CanGenerate and later
 * creates an instance. Cards for towers build their weighted list of towers in both steps, first
 * for the total and then for the draw, so both steps need the same context. Instances take effect
 * through OnAdded, for actions and new towers, or through Initialize, for bonuses and upgrades,
 * which have a matching Terminate. Which towers qualify depends on the grid of the current level.
 */
#include "game/level/draft/skills/SkillKinds.h"

#include "engine/content/AssetReview.h"
#include "engine/input/EventSystem.h"
#include "engine/types/Type.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/NumberedID.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/TowerFilters.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Rewards::RarityDefinition;
using Orvo::Utils::RandomHelper;

namespace {

GridController* LevelGrid() { return CurrentLevel::Get<GridController>(); }

// A skill whose definition is missing counts as neither an upgrade nor a new tower.
bool IsUpgrade(const ASkillInstance& skill) { return skill.Definition() && skill.Definition()->Type() == SkillDefinitionType::UpgradeTower; }
bool IsNewTower(const ASkillInstance& skill) { return skill.Definition() && skill.Definition()->Type() == SkillDefinitionType::SpawnNewTower; }

// Returns whether the tower only finds scrap, and no rubble is left that the player could clear with it.
bool IsUseless(const ATowerDefinition& tower, const GridController& grid) {
    return Engine::As<const CoinTowerDefinition>(&tower) && !grid.HasLockedCell();
}

float Total(const TowerChances& towers) {
    float total = 0;
    for (const TowerChanceEntry& entry : towers) total += entry.Weight;
    return total;
}
// Turns a total of 0 into "can't be offered". Towers with weights 0.5 and 1.5 give the card a
// weight of 2, so a card that suits more towers is also drawn more often.
std::optional<float> PositiveTotal(const TowerChances& towers) {
    float total = Total(towers);
    return total > 0 ? std::optional(total) : std::nullopt;
}
ATowerDefinition* Draw(const TowerChances& towers) {
    // The result of the draw is used directly as an index, so the empty list must be handled
    // first.
    return towers.empty() ? nullptr : towers[RandomHelper::RandomWeightedIndex(towers, &TowerChanceEntry::Weight)].Tower;
}

}  // namespace

void HealSkillAction::Execute() {
    // Without a player in the level the action does nothing.
    if (PlayerController* hero = CurrentLevel::Get<PlayerController>()) hero->HealByPercent(_healPercentage);
}

std::string HealSkillAction::GetFormattedDisplayValue() const {
    // The percentage is stored from 0 to 100 but formatted as a fraction, so 100 is passed as 1.
    return Orvo::Localization::FormatNumber(_healPercentage / 100, _numberFormatter.Get());
}

void HealSkillAction::PopulateParams(Orvo::Localization::LocalizedString& description) const {
    description.SetParameterValue("VALUE", GetFormattedDisplayValue());
}

std::optional<float> InstantActionSkillDefinition::CanGenerate(const SkillGenerationContext& context, int columnIndex) const {
    if (!CanJoin(context.CurrentSkills, context.Results)) return std::nullopt;
    float weight = WEIGHT_BASE;
    for (const auto& recent : context.RecentlyGeneratedSkills) {
        // Each recent offer of this card multiplies the weight by the factor again: two offers
        // give the base weight times the factor squared. Cards of the current offer count too,
        // because AddResult puts them into the same list.
        if (recent->Definition() == this) weight *= WEIGHT_RECENTLY_GENERATED_IDENTICAL_SKILL_FACTOR;
    }
    return weight;
}

// A card whose whole effect happens once, in OnAdded. The actions belong to the definition, so the
// instance needs no data of its own.
class InstantActionSkillInstance : public ASkillInstance {
public:
    InstantActionSkillInstance() = default;
    using ASkillInstance::ASkillInstance;
    InstantActionSkillInstance(ASkillDefinition* definition, Orvo::Rewards::RarityDefinition* rarity) : ASkillInstance(definition, rarity) {}

    Level::SkillVariant SkillVariant() const override {
        RarityDefinition* rarity = Rarity();
        // A card without a rarity can't require an ad and is shown as a plain action.
        return rarity && rarity->RequireAdForSkill() ? Level::SkillVariant::ActionForAd : Level::SkillVariant::Action;
    }
    void OnAdded() override {
        // With a missing definition or one of another type, the cast gives null and nothing
        // happens.
        if (auto* skill = Engine::As<InstantActionSkillDefinition>(Definition())) skill->ExecuteAction();
    }
};

// The action concerns no tower, so the parameter is ignored. The rarity is fixed by the definition
// and not drawn.
std::shared_ptr<ASkillInstance> InstantActionSkillDefinition::TryGenerateSkillInstance(ATowerDefinition*) {
    return std::make_shared<InstantActionSkillInstance>(this, _rarity.Get());
}

void InstantActionSkillDefinition::PopulateParams(Orvo::Localization::LocalizedString& description, int) const {
    // All actions fill the same description, in the order of the list.
    for (const auto& action : _actions) {
        if (action) action->PopulateParams(description);
    }
}

void InstantActionSkillDefinition::ExecuteAction() {
    // The first action must be set, otherwise an error is logged and none of them runs. Unset
    // entries further back are just skipped.
    if (_actions.empty() || !_actions.front()) return Debug::LogError("Skill action not defined!", this);
    for (const auto& action : _actions) {
        if (action) action->Execute();
    }
}

std::optional<float> PassiveModifierSkillDefinition::CanGenerate(const SkillGenerationContext& context, int) const {
    // The weight is a constant 1. Unlike the other kinds of cards, this one isn't made less likely
    // by recent offers before the modifiers are applied.
    return CanJoin(context.CurrentSkills, context.Results) ? std::optional(1.f) : std::nullopt;
}

std::shared_ptr<ASkillInstance> PassiveModifierSkillDefinition::GenerateSkillInstance(const SkillGenerationContext&, int) {
    return std::make_shared<PassiveModifierSkillInstance>(this, nullptr);
}

std::shared_ptr<ASkillInstance> PassiveModifierSkillDefinition::TryGenerateSkillInstance(ATowerDefinition*) {
    return std::make_shared<PassiveModifierSkillInstance>(this, FirstRarity());
}

Orvo::Modifiers::ModifierList PassiveModifierSkillDefinition::GetModifiers(int level) const {
    Orvo::Modifiers::ModifierList modifiers;
    // The size of the list before the insertion serves as a running number: the first modifier
    // gets 0, the second 1. This keeps the IDs of one skill apart, but they change if the order of
    // _modifiers does.
    for (const auto& bonus : _modifiers) modifiers.push_back(bonus->GetModifier(Orvo::Modifiers::NumberedID(UniqueID(), modifiers.size()), level));
    return modifiers;
}

void PassiveModifierSkillDefinition::PopulateParams(Orvo::Localization::LocalizedString& description, int level) const {
    for (const auto& bonus : _modifiers) bonus->PopulateParams(description, level);
    if (_behaviourTemplate) _behaviourTemplate->PopulateParams(description, level);
}

PassiveModifierSkillDefinition* PassiveModifierSkillInstance::PassiveDefinition() const {
    // Null if the definition is missing or of another type. The methods that use it then fall back
    // to an empty or inherited result.
    return Engine::As<PassiveModifierSkillDefinition>(Definition());
}

const IModBehaviourTemplate* PassiveModifierSkillInstance::ModBehaviourTemplate() const {
    auto* skill = PassiveDefinition();
    return skill ? skill->BehaviourTemplate().get() : nullptr;
}

Level::SkillVariant PassiveModifierSkillInstance::SkillVariant() const {
    RarityDefinition* rarity = Rarity();
    return rarity && rarity->RequireAdForSkill() ? Level::SkillVariant::UpgradeForAd : Level::SkillVariant::Upgrade;
}

Orvo::Modifiers::ModifierList PassiveModifierSkillInstance::GetModifiers() const {
    auto* skill = PassiveDefinition();
    // The number of the rarity serves as the level, so the same card can give different values for
    // different rarities.
    return skill ? skill->GetModifiers(RarityNumber()) : Orvo::Modifiers::ModifierList();
}

const ASkillInstance::Templates& PassiveModifierSkillInstance::GetModifierTemplates() const {
    auto* skill = PassiveDefinition();
    // Returns a reference, so the fallback is the list of the base class and not a temporary one.
    return skill ? skill->GetModifierTemplates() : ASkillInstance::GetModifierTemplates();
}

std::shared_ptr<IModBehaviourInstance> PassiveModifierSkillInstance::GenerateModBehaviourInstance() {
    const IModBehaviourTemplate* behaviour = ModBehaviourTemplate();
    return behaviour ? behaviour->GenerateInstance(*this) : nullptr;
}

// Prepares the skill for the run: sets its ID, creates its special rule and hands the rule to the
// manager. The base class goes first. GenerateModBehaviourInstance is virtual, so an upgrade
// creates its rule with a filter for its tower here.
void PassiveModifierSkillInstance::Initialize(int instanceID) {
    ASkillInstance::Initialize(instanceID);
    // The instance number tells copies of the same card apart: a definition "a" gives "a_7" for
    // instance 7. Without a definition the ID is "_7".
    _uniqueID = fmt::format("{}_{}", Definition() ? Definition()->UniqueID() : "", instanceID);
    _modBehaviour = GenerateModBehaviourInstance();
    if (auto* behaviours = AGame::Service<ModBehaviourManager>()) behaviours->Add(_modBehaviour, *this);
}

void PassiveModifierSkillInstance::Terminate() {
    // The manager is only asked to remove something if this skill created a rule.
    auto* behaviours = _modBehaviour ? AGame::Service<ModBehaviourManager>() : nullptr;
    if (behaviours) behaviours->Remove(*this, *this);
}

// Adds up how much the skills count rather than how many there are. One copy whose rarity counts
// as 3 and one without a rarity give 3 + 1 = 4. Copies for other towers don't count.
int UpgradeTowerSkillDefinition::CountIdenticalInstances(const SkillInstances& skills, const ATowerDefinition& tower) const {
    int count = 0;
    for (const auto& skill : skills) {
        if (skill->Definition() != this || skill->Tower() != &tower) continue;
        RarityDefinition* rarity = skill->Rarity();
        count += rarity ? rarity->SkillInstancesCountAs() : 1;
    }
    return count;
}

std::vector<RarityDefinition*> UpgradeTowerSkillDefinition::GetPossibleRarities(const SkillGenerationContext& context,
                                                                                const ATowerDefinition& tower) const {
    std::vector<RarityDefinition*> rarities;
    int recent = CountIdenticalInstances(context.RecentlyGeneratedSkills, tower);
    for (const auto& rarity : _supportedRarities) {
        if (!rarity || MaxIdenticalInstances() < rarity->SkillInstancesCountAs() + recent) continue;
        // Prevents the same upgrade for the same tower and rarity from appearing twice in one
        // offer.
        bool isOffered = std::ranges::any_of(context.Results, [&](const auto& skill) {
            return skill->Definition() == this && skill->Tower() == &tower && skill->Rarity() == rarity.Get();
        });
        if (!isOffered) rarities.push_back(rarity.Get());
    }
    return rarities;
}

// Returns whether the skill would only raise the tower's tier, and a tower on the grid has that tier already after a merge.
bool UpgradeTowerSkillDefinition::IsOutgrownBy(const ATowerDefinition& tower, const GridController& grid) const {
    // With a target tier of 2, a tower of tier 2 or higher on the grid makes the card pointless. A
    // card with a rule or modifiers is still useful then, so it is kept. A target of 0 means that
    // the card raises no tier.
    return _increasesTowerTierTo > 0 && !BehaviourTemplate() && GetModifierTemplates().empty() &&
           grid.GetHighestTowerTierOnGrid(tower) >= _increasesTowerTierTo;
}

// Lists the towers that could receive this upgrade, with their weights. CanGenerate needs only the
// total, while GenerateSkillInstance draws one tower from the list. Without a grid the list is
// empty, so the card isn't offered.
TowerChances UpgradeTowerSkillDefinition::GetUpgradableTowers(const SkillGenerationContext& context, int columnIndex) const {
    TowerChances candidates;
    GridController* grid = LevelGrid();
    if (!grid) return candidates;

    std::vector<ATowerDefinition*> towers;
    for (const auto& tower : grid->CurrentTowers()) {
        ATowerDefinition* definition = tower ? tower->Definition() : nullptr;
        if (!definition || !IsSupportedBy(*definition) || IsUseless(*definition, *grid)) continue;
        // Several towers of one kind can stand on the grid. Each kind is entered once, because
        // otherwise its weight would be added for every copy.
        if (!Engine::Holds(towers, definition)) towers.push_back(definition);
    }
    for (ATowerDefinition* tower : towers | std::views::reverse) {
        int offered = CountIdenticalInstances(context.Results, *tower);
        // An offer has at most one copy of this upgrade per tower, as long as the copy counts as 1
        // or more. With a maximum of 3 and owned copies that count as 3, 0 + 3 >= 3 and the tower
        // is left out.
        if (offered >= 1 || offered + CountIdenticalInstances(context.CurrentSkills, *tower) >= MaxIdenticalInstances()) continue;
        // Whether the upgrade is unlocked depends on the loadout level and on the skills that the
        // player already owns.
        if (!tower->IsSkillUnlocked(*this, tower->CurrentLoadoutLevel(), &context.CurrentSkills) || IsOutgrownBy(*tower, *grid)) continue;

        float weight = 0;
        // The weight is the sum over the rarities that are still possible: weights of 60 and 30
        // give 90. A rarity blocked by a limit adds 0, so a tower with only blocked rarities drops
        // out below.
        for (RarityDefinition* rarity : GetPossibleRarities(context, *tower)) weight += context.GetRarityWeight(*rarity, columnIndex);
        // Applies the factor once per counted copy, not once per card. A recent card whose rarity
        // counts as 3 therefore multiplies the weight by the factor three times.
        for (int i = CountIdenticalInstances(context.RecentlyGeneratedSkills, *tower); i > 0; --i)
            weight *= WEIGHT_RECENTLY_GENERATED_IDENTICAL_SKILL_FACTOR;
        for (const auto& recent : context.RecentlyGeneratedSkills) {
            // Other upgrades for this tower reduce the weight as well, with a factor of their own.
            // This affects how the offers are spread over the towers. The same upgrade is left out
            // here, because the loop above has handled it.
            bool isOther = IsUpgrade(*recent) && recent->Tower() == tower && recent->Definition() != this;
            if (isOther) weight *= WEIGHT_RECENTLY_GENERATED_UPGRADE_FOR_SAME_TOWER_FACTOR;
        }
        // The modifiers come last and see the weight after all reductions. A result of 0 removes
        // the tower.
        weight = context.ApplyTowerWeightModifiers(*this, *tower, weight);
        if (weight > 0) candidates.push_back({tower, weight});
    }
    return candidates;
}

std::optional<float> UpgradeTowerSkillDefinition::CanGenerate(const SkillGenerationContext& context, int columnIndex) const {
    if (!CanJoin(context.CurrentSkills, context.Results)) return std::nullopt;
    return PositiveTotal(GetUpgradableTowers(context, columnIndex));
}

std::shared_ptr<ASkillInstance> UpgradeTowerSkillDefinition::GenerateSkillInstance(const SkillGenerationContext& context, int columnIndex) {
    // Builds the list again with the context of this call. If it is empty, null is returned and
    // the column gets no card from this attempt.
    ATowerDefinition* tower = Draw(GetUpgradableTowers(context, columnIndex));
    if (!tower) return nullptr;
    std::vector<RarityDefinition*> rarities = GetPossibleRarities(context, *tower);
    std::vector<float> weights;
    // Both lists share their indexes, so each rarity needs exactly one entry, even if its weight
    // is 0. Negative weights are raised to 0.
    for (RarityDefinition* rarity : rarities) weights.push_back(std::max(context.GetRarityWeight(*rarity, columnIndex), 0.f));
    int drawnIndex = RandomHelper::RandomWeighted(weights);
    // A negative index means that no rarity was drawn. The card is then created without one.
    return std::make_shared<UpgradeTowerSkillInstance>(this, drawnIndex < 0 ? nullptr : rarities[drawnIndex], tower);
}

// Uses the tower that the caller passes and doesn't check whether it could receive the upgrade.
std::shared_ptr<ASkillInstance> UpgradeTowerSkillDefinition::TryGenerateSkillInstance(ATowerDefinition* tower) {
    return std::make_shared<UpgradeTowerSkillInstance>(this, FirstRarity(), tower);
}

Level::SkillVariant UpgradeTowerSkillInstance::SkillVariant() const {
    // Being epic depends on the tower, not on the card alone: the tower must list the definition
    // as the epic skill of one of its tiers. This takes precedence over the variant for ads.
    bool isEpic = _tower && _tower->FindSkillTierByEpic(Definition());
    return isEpic ? Level::SkillVariant::EpicUpgrade : PassiveModifierSkillInstance::SkillVariant();
}

// Caches the modifiers, so that the run keeps the same objects for as long as it has the skill.
Orvo::Modifiers::ModifierList UpgradeTowerSkillInstance::GetModifiers() const {
    if (_modifiers) return *_modifiers;
    _modifiers = PassiveModifierSkillInstance::GetModifiers();
    for (const auto& bonus : *_modifiers) {
        // A modifier with its own constraint keeps it. Otherwise it gets one for this skill's
        // tower, which ties the bonus to that tower.
        auto constraint = bonus->Constraint() ? bonus->Constraint() : std::make_shared<SpecificPlayerTowerModifierConstraint>(_tower.Get());
        // Adds the instance number to the ID, so "x" becomes "x_7" for instance 7. Copies of one
        // card would otherwise share their modifier IDs. The list is cached, so the number at the
        // first call is the one that stays.
        bonus->Initialize(fmt::format("{}_{}", bonus->ID(), InstanceID()), std::move(constraint), bonus->Provider().Get());
    }
    return *_modifiers;
}

ASkillDefinition::Visuals UpgradeTowerSkillInstance::GetVisuals() const {
    // The images of the tower come first and those of the skill follow, so the order tells them
    // apart. Without a tower only the skill's own images are returned.
    ASkillDefinition::Visuals visuals = _tower ? _tower->GetVisuals(_tower->CurrentLoadoutLevel()) : ASkillDefinition::Visuals();
    std::ranges::copy(ASkillInstance::GetVisuals(), std::back_inserter(visuals));
    return visuals;
}

// Creates the special rule that the skill adds. A rule with a hit filter applies to the skill's own tower, unless the template names other towers.
std::shared_ptr<IModBehaviourInstance> UpgradeTowerSkillInstance::GenerateModBehaviourInstance() {
    const IModBehaviourTemplate* behaviour = ModBehaviourTemplate();
    if (!behaviour) return nullptr;
    auto towerFilter = std::make_shared<TowerDefinitionFilter>();
    towerFilter->Definitions.push_back(_tower);
    return behaviour->GenerateInstance(*this, std::move(towerFilter));
}

// Finds the towers of this kind that stand on the grid at the moment of the call. Initialize and
// Terminate can therefore get different towers.
std::vector<std::shared_ptr<TowerInstance>> UpgradeTowerSkillInstance::TowersOnGrid() const {
    std::vector<std::shared_ptr<TowerInstance>> towers;
    GridController* grid = LevelGrid();
    if (!grid) return towers;
    for (const auto& tower : grid->CurrentTowers()) {
        if (tower && tower->Definition() == _tower.Get()) towers.push_back(tower->Instance());
    }
    return towers;
}

void UpgradeTowerSkillInstance::Initialize(int instanceID) {
    PassiveModifierSkillInstance::Initialize(instanceID);
    // The base class has created the rule and registered it before the towers are changed.
    for (const auto& tower : TowersOnGrid()) ApplyTo(*tower);
}

// Counts the upgrade on one tower and raises its tier if the card asks for it. With a target of 3,
// a tower of tier 1 is raised twice, while one of tier 4 keeps its tier. The check for the maximum
// tier ends the loop if the target can't be reached.
void UpgradeTowerSkillInstance::ApplyTo(TowerInstance& tower) const {
    auto* skill = Engine::As<UpgradeTowerSkillDefinition>(Definition());
    tower.SetNumActiveSkillUpgrades(tower.NumActiveSkillUpgrades() + 1);
    while (skill && tower.Tier() < skill->IncreasesTowerTierTo() && !tower.IsMaxTier()) tower.IncrementTier();
}

void UpgradeTowerSkillInstance::Terminate() {
    // Takes back the count that ApplyTo added, for the towers that are on the grid now. Tiers that
    // were gained stay.
    for (const auto& tower : TowersOnGrid()) tower->SetNumActiveSkillUpgrades(tower->NumActiveSkillUpgrades() - 1);
    PassiveModifierSkillInstance::Terminate();
}

// Lists the towers that the player could still get, with their weights. Candidates come from the
// categories or the loadout; then towers on the grid and towers of other new-tower cards are
// removed. What is left gets its weight from recent offers and modifiers.
TowerChances SpawnNewTowerSkillDefinition::GetAvailableTowers(const SkillGenerationContext& context) const {
    std::vector<ATowerDefinition*> towers;
    // If categories are set, they replace the loadout completely: an empty result from them isn't
    // filled up with its towers.
    if (_towerCategories) {
        for (const auto& category : *_towerCategories) {
            if (category) std::ranges::copy_if(category->Towers(), std::back_inserter(towers), &ATowerDefinition::IsUnlocked);
        }
    } else if (auto* loadout = AGame::Service<ILoadout>()) {
        towers = loadout->AllUnlockedTowers();
    }
    if (GridController* grid = LevelGrid()) {
        for (const auto& tower : grid->CurrentTowers()) std::erase(towers, tower ? tower->Definition() : nullptr);
    }
    for (const auto* skills : {&context.CurrentSkills, static_cast<const SkillInstances*>(&context.Results)}) {
        for (const auto& skill : *skills) {
            // A new-tower card that is owned or already in this offer rules out its tower, even if
            // the tower isn't on the grid. Upgrades for the tower don't matter here.
            auto towerOfSkill = IsNewTower(*skill) ? std::ranges::find(towers, skill->Tower()) : towers.end();
            if (towerOfSkill != towers.end()) towers.erase(towerOfSkill);
        }
    }

    TowerChances candidates;
    for (ATowerDefinition* tower : towers) {
        float weight = WEIGHT_BASE;
        for (const auto& recent : context.RecentlyGeneratedSkills) {
            // Counts recent new-tower cards for this tower from any definition, not just from this
            // one.
            if (IsNewTower(*recent) && recent->Tower() == tower) weight *= WEIGHT_RECENTLY_GENERATED_FACTOR;
        }
        weight = context.ApplyTowerWeightModifiers(*this, *tower, weight);
        if (weight > 0) candidates.push_back({tower, weight});
    }
    return candidates;
}

std::optional<float> SpawnNewTowerSkillDefinition::CanGenerate(const SkillGenerationContext& context, int columnIndex) const {
    // Combines two conditions: grid is also null if the card can't join the owned and offered
    // skills.
    GridController* grid = CanJoin(context.CurrentSkills, context.Results) ? LevelGrid() : nullptr;
    if (!grid) return std::nullopt;
    auto offered = std::ranges::count_if(context.Results, [](const auto& skill) { return IsNewTower(*skill); });
    // Each new-tower card in the offer is counted as if it took a free cell. With 2 free cells and
    // 2 such cards, 2 < 2 is false and no third one is offered.
    return offered < grid->GetFreeCellCount() ? PositiveTotal(GetAvailableTowers(context)) : std::nullopt;
}

std::shared_ptr<ASkillInstance> SpawnNewTowerSkillDefinition::GenerateSkillInstance(const SkillGenerationContext& context, int) {
    ATowerDefinition* tower = Draw(GetAvailableTowers(context));
    // The tower is drawn here, but the instance is created by the same method that serves callers
    // with a given tower.
    return tower ? TryGenerateSkillInstance(tower) : nullptr;
}

// A card that places its tower on the grid when it is added. It stores the tower itself, because
// the definition can stand for many towers.
class SpawnNewTowerSkillInstance : public ASkillInstance {
public:
    static void Describe(Engine::TypeBuilder<SpawnNewTowerSkillInstance>& type) {
        type.SaveName("NewTowerSkill").Base<ASkillInstance>();
        type.Field<&SpawnNewTowerSkillInstance::_tower>();
        // The tower is drawn at random, so it has to be saved with the card; the definition alone
        // couldn't restore it.
        type.Saved("Twr", &SpawnNewTowerSkillInstance::_tower);
    }
    SpawnNewTowerSkillInstance() = default;
    SpawnNewTowerSkillInstance(ASkillDefinition* definition, Orvo::Rewards::RarityDefinition* rarity, ATowerDefinition* tower)
        : ASkillInstance(definition, rarity), _tower(tower) {}

    ATowerDefinition* Tower() const override { return _tower.Get(); }
    Level::SkillVariant SkillVariant() const override {
        RarityDefinition* rarity = Rarity();
        return rarity && rarity->RequireAdForSkill() ? Level::SkillVariant::NewForAd : Level::SkillVariant::New;
    }
    ASkillDefinition::Visuals GetVisuals() const override {
        // Shows the tower as of level 1, whereas an upgrade card uses the current loadout level.
        ASkillDefinition::Visuals visuals = _tower ? _tower->GetVisuals(1) : ASkillDefinition::Visuals();
        std::ranges::copy(ASkillInstance::GetVisuals(), std::back_inserter(visuals));
        return visuals;
    }
    void OnAdded() override {
        TowersManager* towers = CurrentLevel::Get<TowersManager>();
        if (!towers) return Debug::LogError("There is no level with a TowersManager");
        // A missing tower and a failed spawn are handled alike: an error is logged and the
        // selection is left as it was.
        TowerController* tower = _tower ? towers->TrySpawnTower(*_tower) : nullptr;
        if (!tower) return Debug::LogError("Failed to spawn tower: " + (_tower ? _tower->UniqueID() : ""));
        // Selecting the new tower and then null clears the previous selection.
        Engine::EventSystem::Select(&tower->GetObject());
        Engine::EventSystem::Select(nullptr);
    }
    // No other card counts as the same. A ForcedSkillInstanceRequest for a new tower is therefore
    // not held back by its check for identical cards; only CanGenerate can delay it.
    bool IsCompatible(const ASkillInstance&) const override { return false; }
    // A valid definition isn't enough, because the card can't do anything without its tower.
    bool IsValid() const override { return ASkillInstance::IsValid() && _tower && _tower->IsValid(); }

private:
    Engine::Ref<ATowerDefinition> _tower;
};

// The rarity comes from the definition, so new towers don't take part in the draw of rarities.
std::shared_ptr<ASkillInstance> SpawnNewTowerSkillDefinition::TryGenerateSkillInstance(ATowerDefinition* tower) {
    return std::make_shared<SpawnNewTowerSkillInstance>(this, _rarity.Get(), tower);
}

void HealSkillAction::Describe(Engine::TypeBuilder<HealSkillAction>& type) {
    type.Fields<&HealSkillAction::_visual, &HealSkillAction::_numberFormatter>();
    // GetFormattedDisplayValue divides by 100 and relies on this range.
    type.Field<&HealSkillAction::_healPercentage>().Between(0, 100);
}
void InstantActionSkillDefinition::Describe(Engine::TypeBuilder<InstantActionSkillDefinition>& type) {
    type.SaveName("InstantActionSkillDef").Base<ASkillDefinition>();
    type.Field<&InstantActionSkillDefinition::_rarity>().FormerName("startingRarity");
    type.Both<&InstantActionSkillDefinition::_actions>();
}
void PassiveModifierSkillDefinition::Describe(Engine::TypeBuilder<PassiveModifierSkillDefinition>& type) {
    using Self = PassiveModifierSkillDefinition;
    type.SaveName("PassiveModSkillDef").Base<ASkillDefinition>();
    type.Field<&Self::_supportedRarities>().Needed("The card has no rarity. Set supportedRarities, such as [\"data/rarities/common\"].");
    type.Field<&Self::_behaviourTemplate>().FormerName("template");
    type.Saved<&Self::_behaviourTemplate>();
    type.Field<&Self::_modifiers>();
    type.Saved<&Self::_modifiers>().Replace();
}
void UpgradeTowerSkillDefinition::Describe(Engine::TypeBuilder<UpgradeTowerSkillDefinition>& type) {
    // The rarities, modifiers and special rule are described by the base, so only the target tier
    // is added here.
    type.SaveName("UpgradeTwrSkillDef").Base<PassiveModifierSkillDefinition>();
    type.Field<&UpgradeTowerSkillDefinition::_increasesTowerTierTo>().FormerName("increasesTierTo");
    type.Saved<&UpgradeTowerSkillDefinition::_increasesTowerTierTo>();
}
void SpawnNewTowerSkillDefinition::Describe(Engine::TypeBuilder<SpawnNewTowerSkillDefinition>& type) {
    type.SaveName("SpawnNewTwrSkillDef").Base<ASkillDefinition>();
    type.Field<&SpawnNewTowerSkillDefinition::_rarity>().FormerName("startingRarity");
    type.Both<&SpawnNewTowerSkillDefinition::_towerCategories>();
}
// Looks through all assets for a tower that lists the card among its upgrades. GetUpgradableTowers
// asks the towers whether they support a card, so a card in no list can't find a candidate.
static const Engine::Reviewed<UpgradeTowerSkillDefinition> reviewed([](const UpgradeTowerSkillDefinition& card, Engine::AssetReview& review) {
    bool isTaken = std::ranges::any_of(review.All(), [&](const auto& asset) {
        auto* tower = Engine::As<ATowerDefinition>(asset.first);
        return tower && Engine::Holds(tower->AllUpgradeSkills(), &card);
    });
    // Reports only if the review is intact, since the search proves nothing unless all towers
    // could be examined.
    if (review.IsIntact() && !isTaken)
        review.Report("No tower can use this card, so it is never offered. Add it to the defaultUpgradeSkills of a tower.", "");
});

void PassiveModifierSkillInstance::Describe(Engine::TypeBuilder<PassiveModifierSkillInstance>& type) {
    type.SaveName("PassiveSkill").Base<ASkillInstance>();
}
void UpgradeTowerSkillInstance::Describe(Engine::TypeBuilder<UpgradeTowerSkillInstance>& type) {
    type.SaveName("UpgradeTwrSkill").Base<PassiveModifierSkillInstance>();
    type.Field<&UpgradeTowerSkillInstance::_tower>();
    type.Saved("Twr", &UpgradeTowerSkillInstance::_tower);
}

// InstantActionSkillInstance adds no fields to its base and has no Describe of its own, unlike the
// new-tower card above.
static const Engine::Described<SkillDefinitionsTranslator, InstantActionSkillInstance> described;
}  // namespace Entities::Level
