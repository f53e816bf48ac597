#pragma once

#include "framework/ui/Fwd.h"
#include "game/meta/equipment/GemDisplays.h"

namespace Entities::Equipment {

// A list of gems that can be filtered by item. Null shows the gems of all items.
class IFilteredByItem {
public:
    virtual ~IFilteredByItem() = default;
    virtual void SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) = 0;
};

// Shows the gems that aren't equipped in the active set.
class GemsInventoryScrollerDisplay : public GemScrollerDisplay, public IFilteredByItem {
public:
    void SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) override;

protected:
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;
    void ShowCell(GemDisplay& cell) override;

private:
    void RefreshData();
    void MarkAsSeen();
    Engine::Ref<EquipmentItemTypeDefinition> _item;
    std::set<Engine::Ref<GemInstance>> _visibleNewGems;  // the new gems that are visible to the player
    double _visibleSince = 0;
};

}  // namespace Entities::Equipment
