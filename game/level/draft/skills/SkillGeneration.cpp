/*
 * Fills the places of one offer, called columns, with skill cards. For each column a promised card
 * comes first, then due requests, then a weighted draw from the lists in Records. The draw takes a
 * base weight from the CanGenerate of each skill and passes it through the modifiers, those of
 * Params before the additional ones. The SkillGenerationContext carries the state between columns:
 * added cards change Results, the list of recent skills and the rarity overrides, and these
 * influence later draws, so the columns must be filled one after another.
 */
#include "game/level/draft/skills/SkillGeneration.h"

#include "engine/types/Type.h"
#include "framework/core/random/WeightedRandomBag.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"

namespace Entities::Level {

using Orvo::Rewards::RarityDefinition;
using Orvo::Rewards::RarityWeightTable;

void SkillGenerationContext::AddResult(const std::shared_ptr<ASkillInstance>& skill) {
    // A null skill leaves the column without a card. GenerateSkills notices this by comparing the
    // size of Results with the requested count.
    if (!skill) return;
    Results.push_back(skill);
    RecentlyGeneratedSkills.push_back(skill);
    // Drops the oldest entries beyond the capacity: with 12 entries and a capacity of 10, the
    // first 2 go. A negative capacity counts as 0, which empties the list.
    int tooMany = static_cast<int>(RecentlyGeneratedSkills.size()) - std::max(RecentlyGeneratedSkillsCapacity, 0);
    if (tooMany > 0) RecentlyGeneratedSkills.erase(RecentlyGeneratedSkills.begin(), RecentlyGeneratedSkills.begin() + tooMany);
}

const RarityWeightTable* SkillGenerationContext::GetRarityWeightTable(int columnIndex) const {
    // The first modifier that returns a table wins, so the order of the modifiers matters and
    // Params take precedence over AdditionalModifiers.
    for (const auto* modifiers : {&Params.GenerationModifiers, &AdditionalModifiers}) {
        for (const auto& modifier : *modifiers) {
            if (const RarityWeightTable* table = modifier ? modifier->GetRarityWeightTable(*this, columnIndex) : nullptr) return table;
        }
    }
    return DefaultRarityWeightTable;
}

float SkillGenerationContext::GetRarityWeight(const RarityDefinition& rarity, int columnIndex) const {
    auto rarityOverride = RarityChanceOverrides.find(&rarity);
    // An override of 0 must win over the table too, because LimitRarities uses it to block a
    // rarity.
    if (rarityOverride != RarityChanceOverrides.end()) return rarityOverride->second;
    const RarityWeightTable* table = GetRarityWeightTable(columnIndex);
    return table ? table->GetRarityWeight(&rarity) : 0;
}

float SkillGenerationContext::ApplyWeightModifiers(const ASkillDefinition& skill, int columnIndex, float weight) const {
    for (const auto* modifiers : {&Params.GenerationModifiers, &AdditionalModifiers}) {
        for (const auto& modifier : *modifiers) {
            // Each modifier gets the weight that the previous one returned. The first result of 0
            // or less ends the chain, so a later modifier can't bring an excluded skill back.
            if (modifier && (weight = modifier->ModifyWeight(skill, *this, columnIndex, weight)) <= 0) return 0;
        }
    }
    return std::max(weight, 0.f);
}

float SkillGenerationContext::ApplyTowerWeightModifiers(const ASkillDefinition& skill, const ATowerDefinition& tower, float weight) const {
    for (const auto* modifiers : {&Params.GenerationModifiers, &AdditionalModifiers}) {
        for (const auto& modifier : *modifiers) {
            // Every modifier can veto the tower, but only those that also implement
            // ITowerWeightModifier change the weight. For the others the cast gives null.
            if (modifier && !modifier->AllowsTower(skill, tower, *this)) return 0;
            auto* towers = Engine::As<ITowerWeightModifier>(modifier.get());
            if (towers && (weight = towers->ModifyTowerWeight(skill, tower, weight)) <= 0) return 0;
        }
    }
    return std::max(weight, 0.f);
}

bool ASkillGenerationModifier::IsActiveForChoice(int skillChoiceIndex) const {
    // The index counts from 0, the limits from 1. With FromRound 2 and ToRound 3, index 0 is round
    // 1 and inactive, indexes 1 and 2 are active, and index 3 is round 4 and inactive again.
    int number = skillChoiceIndex + 1;
    return !RestrictToSkillChoiceRounds || (number >= FromRound && (ToRound < 1 || number <= ToRound));
}

float ASkillGenerationModifier::ModifyWeight(const ASkillDefinition& skill, const SkillGenerationContext& context, int, float weight) const {
    // Outside its rounds a modifier passes the weight on unchanged. A filter with AllowOnly
    // therefore restricts nothing there.
    return IsActiveForChoice(context.SkillChoiceRoundIndex) ? OnModifyWeight(skill, weight) : weight;
}

const RarityWeightTable* ASkillGenerationModifier::GetRarityWeightTable(const SkillGenerationContext& context, int columnIndex) const {
    return IsActiveForChoice(context.SkillChoiceRoundIndex) ? OnGetRarityWeightTable(columnIndex) : nullptr;
}

float SkillTypeFilterModifier::OnModifyWeight(const ASkillDefinition& skill, float weight) const {
    bool isNamed = std::ranges::find(SkillTypes, skill.Type()) != SkillTypes.end();
    // Keeps the weight if "named" and "allow only" agree. A named type gives true == true with
    // AllowOnly and is kept, but true == false with Block and gets 0. An empty list excludes
    // everything with AllowOnly and nothing with Block.
    return isNamed == (Mode == SkillFilterMode::AllowOnly) ? weight : 0;
}

// Replaces the rarity table for the listed columns and leaves the weights of skills alone. The
// member RarityWeightTable hides the type of the same name inside the class, which is why the type
// is written with its namespace here.
class RarityWeightTableOverrideModifier : public ASkillGenerationModifier {
public:
    static void Describe(Engine::TypeBuilder<RarityWeightTableOverrideModifier>& type) {
        type.SaveName("RarityWeightTableOverride").Base<ASkillGenerationModifier>();
        type.Both("columns", &RarityWeightTableOverrideModifier::ColumnIndexes);
        type.Both<&RarityWeightTableOverrideModifier::RarityWeightTable>();
    }
    std::vector<int> ColumnIndexes;                                   // places of the cards in the draft, from 0; all if empty
    Engine::Ref<Orvo::Rewards::RarityWeightTable> RarityWeightTable;  // weights of the rarities in the draw

protected:
    const Orvo::Rewards::RarityWeightTable* OnGetRarityWeightTable(int columnIndex) const override {
        bool applies = ColumnIndexes.empty() || std::ranges::find(ColumnIndexes, columnIndex) != ColumnIndexes.end();
        // Null, for an unlisted column or an unset table, lets the search go on to the next
        // modifier and finally to the default table.
        return applies ? RarityWeightTable.Get() : nullptr;
    }
};

// Rarity isn't compared, so a card counts as offered even if it had another rarity. A null tower
// matches only cards that have no tower.
static bool WasOffered(const ASkillDefinition& skill, const ATowerDefinition* tower, const SkillGenerationContext& context) {
    return std::ranges::any_of(context.RecentlyGeneratedSkills,
                               [&](const auto& recent) { return recent->Definition() == &skill && recent->Tower() == tower; });
}

float NewCardsModifier::ModifyWeight(const ASkillDefinition& skill, const SkillGenerationContext& context, int, float weight) const {
    // Passing null checks only cards without a tower. Cards with a tower get through here and are
    // checked for each tower in AllowsTower, so the same upgrade stays possible for another tower.
    return WasOffered(skill, nullptr, context) ? 0 : weight;
}

bool NewCardsModifier::AllowsTower(const ASkillDefinition& skill, const ATowerDefinition& tower, const SkillGenerationContext& context) const {
    return !WasOffered(skill, &tower, context);
}

SkillInstances RollTableSkillGenerationStrategy::GenerateSkills(SkillGenerationContext& context) const {
    // Must run before the first draw, so that rarities whose limit is already reached by owned
    // skills are blocked from column 0 on.
    LimitRarities(context);
    ForcedSkillRequests dueRequests;  // oldest first
    for (const auto& request : context.Requests) {
        // The delay goes down once per offer, not per column. A request with a delay of 2 is
        // passed over in two offers and becomes due in the third. The requests are shared objects,
        // so the new delay lasts beyond this offer.
        if (request->ActivationDelay > 0) --request->ActivationDelay;
        else dueRequests.push_back(request);
    }
    FillColumns(context, context.CountToGenerate, dueRequests);
    int missingCount = context.CountToGenerate - static_cast<int>(context.Results.size());
    if (missingCount > 0) {
        // Recent skills lower weights and can exclude cards, so the second attempt starts without
        // them. The list is a reference that outlives the offer, so later offers also start from
        // what is added after this. Results stays, so cards already in the offer are still taken
        // into account.
        context.RecentlyGeneratedSkills.clear();
        FillColumns(context, missingCount, dueRequests);
    }
    return context.Results;
}

void RollTableSkillGenerationStrategy::FillColumns(SkillGenerationContext& context, int count, ForcedSkillRequests& due) const {
    for (int column = 0; column < count; ++column) {
        // The exchange clears Promised, so the card is placed once, even if FillColumns runs a
        // second time. It uses up the column, so due requests wait for the next one.
        if (std::shared_ptr<ASkillInstance> promised = std::exchange(context.Promised, nullptr)) {
            context.AddResult(promised);
            LimitRarities(context);
            continue;
        }
        if (TryServeRequest(context, column, due)) continue;
        ASkillDefinition* skill = DrawSkill(context, column);
        if (!skill) continue;
        context.AddResult(skill->GenerateSkillInstance(context, column));
        // Repeated after each drawn card, because the card may have used up a limit. With a
        // maximum of 1 and none owned, drawing one card of the rarity blocks it for the following
        // columns.
        LimitRarities(context);
    }
}

// Offers the column to the due requests in order and returns true once one of them supplies a
// card. Requests that must wait stay in due and are asked again for the next column. Served and
// broken requests leave both lists.
bool RollTableSkillGenerationStrategy::TryServeRequest(SkillGenerationContext& context, int columnIndex, ForcedSkillRequests& due) {
    for (std::size_t i = 0; i < due.size();) {
        // A copy of the pointer, not a reference into due: erasing from due moves the elements,
        // and the pointer is needed after that to find the request in context.Requests.
        std::shared_ptr<AForcedSkillRequest> request = due[i];
        std::shared_ptr<ASkillInstance> skill;
        bool isBroken = false;
        try {
            skill = request->TryGetSkillInstance(context, columnIndex);
        } catch (const std::exception& error) {
            std::string requests;
            for (const auto& request : context.Requests) requests += (requests.empty() ? "" : ", ") + request->ToString();
            Debug::LogError(fmt::format("Error attempting to offer requested skill: {}. Exception will be logged next\nCurrent skill requests: {}\n",
                                        request->ToString(), requests));
            Debug::LogException(error);
            isBroken = true;
        }
        if (!skill && !isBroken) {
            ++i;
            continue;
        }
        due.erase(due.begin() + i);
        std::erase(context.Requests, request);
        // For a broken request skill is null, which AddResult ignores. The loop continues with the
        // same i, which now denotes the request after the erased one.
        context.AddResult(skill);
        if (skill) return true;
    }
    return false;
}

ASkillDefinition* RollTableSkillGenerationStrategy::DrawSkill(const SkillGenerationContext& context, int columnIndex) const {
    if (Records.empty()) return nullptr;
    auto record = std::ranges::find_if(
        Records, [&](const ColumnRecord& record) { return std::ranges::find(record.ColumnIndexes, columnIndex) != record.ColumnIndexes.end(); });
    // A column that no record lists uses the last record. Stepping back from the end needs at
    // least one record, which the check at the top ensures.
    if (record == Records.end()) --record;

    Orvo::Utils::WeightedRandomBag<ASkillDefinition*> bag;
    auto addCandidates = [&](const ColumnRecord& from) {
        for (const auto& skill : from.Skills) {
            // An empty optional means that the skill can't be offered at all. Unset entries in the
            // list are treated the same way.
            std::optional<float> weight = skill ? skill->CanGenerate(context, columnIndex) : std::nullopt;
            if (weight) weight = context.ApplyWeightModifiers(*skill, columnIndex, *weight);
            if (weight && *weight > 0) bag.AddEntry(skill.Get(), *weight);
        }
    };
    addCandidates(*record);
    // If the column's own list yields nothing, the lists of all other records are tried together.
    // The weights are still calculated for the original column, so its modifiers and rarity table
    // stay in force.
    if (bag.Count() == 0) {
        for (const ColumnRecord& other : Records) {
            if (&other != &*record) addCandidates(other);
        }
    }
    return bag.GetRandom();
}

void RollTableSkillGenerationStrategy::LimitRarities(SkillGenerationContext& context) const {
    for (const RarityLimitEntry& limit : RarityLimits) {
        if (!limit.Rarity) continue;
        auto hasLimitedRarity = [&](const auto& skill) { return skill->Rarity() == limit.Rarity.Get(); };
        // With MaxInstances 2, one owned and one offered skill give 1 + 1 = 2 and set the weight
        // of the rarity to 0. MaxInstances 0 blocks it from the start. Nothing here removes an
        // override again.
        auto count = std::ranges::count_if(context.CurrentSkills, hasLimitedRarity) + std::ranges::count_if(context.Results, hasLimitedRarity);
        if (count >= limit.MaxInstances) context.RarityChanceOverrides[limit.Rarity.Get()] = 0;
    }
}

std::shared_ptr<ASkillInstance> ForcedSkillInstanceRequest::TryGetSkillInstance(const SkillGenerationContext& context, int columnIndex) const {
    if (!SkillInstance) throw std::runtime_error("SkillInstance is null");
    ASkillDefinition& definition = *Engine::Ref<ASkillDefinition>(SkillInstance->Definition());
    auto isSame = [this](const auto& skill) { return SkillInstance->IsCompatible(*skill); };
    // Null means "wait": the request stays and is tried for later columns and offers. A compatible
    // card in the same offer also makes it wait.
    if (!definition.CanGenerate(context, columnIndex) || std::ranges::any_of(context.Results, isSame)) return nullptr;
    int limit = definition.MaxIdenticalInstances();
    // A limit of 0 or less means that the number of owned copies isn't checked.
    if (limit > 0 && std::ranges::count_if(context.CurrentSkills, isSame) >= limit) return nullptr;
    // Hands out the request's own object, not a copy.
    return SkillInstance;
}

std::shared_ptr<ASkillInstance> ForcedSkillDefinitionRequest::TryGetSkillInstance(const SkillGenerationContext& context, int columnIndex) const {
    if (!SkillDefinition) throw std::runtime_error("SkillDefinition is null");
    // GenerateSkillInstance can return null even after CanGenerate succeeded, for example when an
    // upgrade finds no tower. The request then waits as well.
    return SkillDefinition->CanGenerate(context, columnIndex) ? SkillDefinition->GenerateSkillInstance(context, columnIndex) : nullptr;
}

// Must cope with null, because TryServeRequest logs the requests just when one of them may have no
// skill.
static std::string NameOf(const ASkillDefinition* skill) { return skill ? skill->Name() : "NULL"; }
std::string ForcedSkillInstanceRequest::ToString() const { return "SkillInstance:" + NameOf(SkillInstance ? SkillInstance->Definition() : nullptr); }
std::string ForcedSkillDefinitionRequest::ToString() const { return "SkillDefinition:" + NameOf(SkillDefinition.Get()); }

void SkillGenerationParams::Describe(Engine::TypeBuilder<SkillGenerationParams>& type) {
    type.Field("modifiers", &SkillGenerationParams::GenerationModifiers);
    type.Saved("modifiers", &SkillGenerationParams::GenerationModifiers).Replace();
}

void ASkillGenerationModifier::Describe(Engine::TypeBuilder<ASkillGenerationModifier>& type) {
    type.Both("restrict", &ASkillGenerationModifier::RestrictToSkillChoiceRounds);
    type.Both<&ASkillGenerationModifier::FromRound, &ASkillGenerationModifier::ToRound>();
}

void SkillTypeFilterModifier::Describe(Engine::TypeBuilder<SkillTypeFilterModifier>& type) {
    type.SaveName("SkillFilter_SkillType").FormerName("SkillTypeFilter").Base<ASkillGenerationModifier>();
    type.Both<&SkillTypeFilterModifier::Mode, &SkillTypeFilterModifier::SkillTypes>();
}

void NewCardsModifier::Describe(Engine::TypeBuilder<NewCardsModifier>& type) { type.SaveName("NewCards"); }

void RollTableSkillGenerationStrategy::ColumnRecord::Describe(Engine::TypeBuilder<ColumnRecord>& type) {
    type.Both("ColumnIndexes", &ColumnRecord::ColumnIndexes);
    type.Both("Skills", &ColumnRecord::Skills);
}
void RollTableSkillGenerationStrategy::RarityLimitEntry::Describe(Engine::TypeBuilder<RarityLimitEntry>& type) {
    type.SaveName("rarityLimitEntry");
    type.Fields<&RarityLimitEntry::Rarity, &RarityLimitEntry::MaxInstances>();
    type.Saved("r", &RarityLimitEntry::Rarity);
    type.Saved("max", &RarityLimitEntry::MaxInstances);
}
void RollTableSkillGenerationStrategy::Describe(Engine::TypeBuilder<RollTableSkillGenerationStrategy>& type) {
    type.Both<&RollTableSkillGenerationStrategy::Records>();
    type.Both("RarityLimits", &RollTableSkillGenerationStrategy::RarityLimits);
}

void AForcedSkillRequest::Describe(Engine::TypeBuilder<AForcedSkillRequest>& type) { type.Both<&AForcedSkillRequest::ActivationDelay>(); }
void ForcedSkillInstanceRequest::Describe(Engine::TypeBuilder<ForcedSkillInstanceRequest>& type) {
    // ActivationDelay is described by the base, so the derived requests add only their own skill.
    type.Base<AForcedSkillRequest>().Both("skillInstance", &ForcedSkillInstanceRequest::SkillInstance);
}
void ForcedSkillDefinitionRequest::Describe(Engine::TypeBuilder<ForcedSkillDefinitionRequest>& type) {
    type.Base<AForcedSkillRequest>().Both("skillDefinition", &ForcedSkillDefinitionRequest::SkillDefinition);
}

}  // namespace Entities::Level
