/*
 * Turns each five gems of the same rarity and item into one of the next rarity, which can't fail
 * by chance, and provides the window for it. FindMergeableGems supplies both sides: the window
 * lists its groups, and MergeAll calls it again, so it works with the inventory as it is at the
 * tap. MergeAll makes all new gems before it removes any old ones, so gems are only given up for a
 * result that exists.
 */
#include "game/meta/equipment/GemMerging.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/meta/equipment/GemRewards.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Rewards::RarityDefinition;

// Looks for a SortIndex exactly one higher, so a gap ends the chain: with 1, 2 and 4, rarity 2 has
// no next one. Returns null then, and also if there are no definitions.
static RarityDefinition* NextRarity(const RarityDefinition& rarity) {
    auto* rarities = Orvo::Rewards::RarityDefinitionsTranslator::Instance();
    auto next = rarities ? rarities->GetDefinitions([&](const RarityDefinition& one) { return one.SortIndex() == rarity.SortIndex() + 1; })
                         : std::vector<RarityDefinition*>();
    return next.empty() ? nullptr : next.front();
}

std::vector<GemMerging::Gems> GemMerging::FindMergeableGems(const SocketedEquipmentManager& equipment) {
    // The map sorts by SortIndex first, which puts the lowest rarity in front. Within a rarity the
    // order follows the addresses of the items and isn't fixed.
    std::map<std::pair<int, const EquipmentItemTypeDefinition*>, Gems> alike;
    for (GemInstance* gem : equipment.GetAllUnequippedGems()) {
        // Leaving out the highest rarity here is what lets MakeRarerOne count on a next one.
        if (!gem->IsLockedForMerge() && NextRarity(*gem->Rarity())) alike[{gem->Rarity()->SortIndex(), gem->ItemType()}].push_back(gem);
    }
    std::vector<Gems> groups;
    for (auto& [kind, gems] : alike) {
        // Groups aren't split: 12 gems stay one group of 12, while 4 are dropped.
        if (std::ssize(gems) >= NumberOfGemsNeeded) groups.push_back(std::move(gems));
    }
    return groups;
}

std::shared_ptr<GemInstance> GemMerging::MakeRarerOne(const GemInstance& gem) {
    RarityDefinition* rarity = NextRarity(*gem.Rarity());
    // Equal limits force exactly this rarity. The result can be null, which MergeAll checks.
    return SocketedEquipmentManager::TryGenerateGemInstance({.MinRarity = rarity, .MaxRarity = rarity, .ItemType = gem.ItemType()});
}

void GemMerging::MergeAll(SocketedEquipmentManager& equipment) {
    Gems used;
    Orvo::Rewards::RewardList made;
    EventGemsMerged event;
    for (Gems& group : FindMergeableGems(equipment)) {
        // A group of 12 takes two rounds, adds 2 to RewardCount and leaves 2 gems.
        for (; std::ssize(group) >= NumberOfGemsNeeded; ++event.RewardCount) {
            // Made before any gems are drawn, so a failure leaves the rest of the group untouched.
            // Any gem could be the model, as all are alike.
            std::shared_ptr<GemInstance> rarer = MakeRarerOne(*group.front());
            if (!rarer) break;
            if (!event.BestRarity || *rarer->Rarity() > *event.BestRarity) event.BestRarity = rarer->Rarity();
            made.push_back(std::make_shared<GemRewardInstance>(std::move(rarer)));
            for (int i = 0; i < NumberOfGemsNeeded; ++i) {
                auto drawn = group.begin() + Engine::Random::Range(0, static_cast<int>(group.size()));
                used.push_back(*drawn);
                // Erasing keeps a gem from being drawn twice.
                group.erase(drawn);
            }
        }
    }
    if (made.empty()) return;
    // In one frame, so that a save has either the old ones or the new.
    equipment.RemoveGems(used);
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    auto all = std::make_shared<Orvo::Rewards::MultiRewardInstance>(made);
    // Without a claimer, or if it refuses, the gems are added directly, so the player doesn't lose
    // the result of gems that are already removed.
    if (!claimer || !claimer->TryClaim(all, std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>())) {
        for (const auto& reward : made) equipment.AddGem(Engine::As<GemRewardInstance>(reward.get())->Gem()->GetCopy());
    }
    AGame::GlobalEventAggregator().Trigger(event);
}

// The window

void GemMergeWindowController::OnCreate() {
    if (_mergeButton) _mergeButton->Clicked.AddListener({this, &GemMergeWindowController::OnMergeClicked});
    WindowController::OnCreate();
}

// Must run before OnShow, whose Reload leads to rows that read _gems.
void GemMergeWindowController::PrepareToOpenWindow() {
    _isDone = false;
    _gems.clear();
    for (const auto& group : GemMerging::FindMergeableGems(*AGame::Service<SocketedEquipmentManager>())) _gems.insert(_gems.end(), group.begin(), group.end());
    Level::SetToggle(_toggleEmpty, _gems.empty());
}

void GemMergeWindowController::OnShow() {
    WindowController::OnShow();
    // The source has to be known before Reload asks it for rows.
    _scroller->SetSource(this);
    _scroller->Reload(0);
}

void GemMergeWindowController::ShowRow(int index, Engine::StageObject& row) {
    if (auto* cells = row.GetComponent<GemRowDisplay>()) cells->Show(_gems, index);
}

// The button can still be touched while the window closes.
void GemMergeWindowController::OnMergeClicked() {
    if (std::exchange(_isDone, true)) return;
    GemMerging::MergeAll(*AGame::Service<SocketedEquipmentManager>());
    CloseWindow();
}

void GemMergeWindowController::Describe(Engine::TypeBuilder<GemMergeWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field("mergeButton", &GemMergeWindowController::_mergeButton);
    type.Field("scroller", &GemMergeWindowController::_scroller);
    type.Field("toggleEmpty", &GemMergeWindowController::_toggleEmpty);
}
static const Engine::Described<GemMergeWindowController> window;

}  // namespace Entities::Equipment
