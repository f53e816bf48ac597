#pragma once

#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/Fwd.h"

// The bag lists the player's currencies and skin shards, including those that aren't shown elsewhere.
namespace Entities::Loadout {

// Either a currency or the shards of a skin.
struct BagItem {
    Engine::Ref<Orvo::Currencies::CurrencyPocket> Pocket;
    Engine::Ref<Skins::AGachaSkinDefinition> Skin;
};

class BagItemDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BagItemDisplay>& type);
    // Shows an empty cell if item contains neither a currency nor a skin.
    void Initialize(const BagItem& item);

private:
    Engine::Ref<Skins::GachaSkinCurrencyDisplay> _shardsDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _shardsToggle;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _emptyToggle;
    Engine::Ref<Orvo::InfoBubbles::VisualInfoBubbleButton> _help;  // explains the use of a currency
};

// A row of the bag. Its template defines the number of cells.
class BagMultiCellView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BagMultiCellView>& type);
    int GetNumCellsPerRow() const { return std::max(static_cast<int>(_cells.size()), 1); }
    void ShowItems(std::span<const BagItem> items);

private:
    std::vector<Engine::Ref<BagItemDisplay>> _cells;
};

class BagWindowController : public Orvo::View::WindowController<>, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<BagWindowController>& type);
    int RowCount() const override;
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void PrepareToOpenWindow() override;
    void OnShow() override;

private:
    using Pocket = Orvo::Currencies::CurrencyPocket;

    void AddShards();
    void RefreshScroller();
    int CellsPerRow() const;

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _emptyToggle;
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _currencyDefinitionsToDisplay;
    std::vector<BagItem> _items;
};

}  // namespace Entities::Loadout
