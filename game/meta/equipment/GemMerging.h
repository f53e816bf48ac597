#pragma once

#include "game/meta/equipment/GemDisplays.h"

namespace Entities::Equipment {

struct EventGemsMerged : Orvo::Core::IEvent {
    int RewardCount = 0;
    Engine::Ref<Orvo::Rewards::RarityDefinition> BestRarity;
};

// Five gems of one rarity for one item become a rarer one for it. Gems in sockets, and those that the player has locked, stay out.
class GemMerging {
public:
    static constexpr int NumberOfGemsNeeded = 5;
    using Gems = SocketedEquipmentManager::Gems;

    // Each group has at least as many; the most common come first.
    static std::vector<Gems> FindMergeableGems(const SocketedEquipmentManager& equipment);
    // All groups. Of each the odd ones stay, whichever luck chooses.
    static void MergeAll(SocketedEquipmentManager& equipment);

private:
    static std::shared_ptr<GemInstance> MakeRarerOne(const GemInstance& gem);
};

// The gems that would be merged, and the button that does it.
class GemMergeWindowController : public Orvo::View::WindowController<>, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<GemMergeWindowController>& type);
    int RowCount() const override { return GemRowDisplay::RowCount(_gems, *_scroller); }
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnCreate() override;
    void PrepareToOpenWindow() override;
    void OnShow() override;

private:
    void OnMergeClicked();

    Engine::Ref<Engine::Button> _mergeButton;
    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Level::ToggleRef _toggleEmpty;
    GemRowDisplay::Gems _gems;
    bool _isDone = false;  // until it is opened again
};

}  // namespace Entities::Equipment
