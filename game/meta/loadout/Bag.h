#pragma once

#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

// All that the player owns in numbers, also what no counter shows.
namespace Entities::Loadout {

class BagItemDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BagItemDisplay>& type);
    // None leaves the cell empty.
    void Initialize(Orvo::Currencies::CurrencyPocket* pocket);

private:
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _currencyDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _emptyToggle;
};

// A row of the bag, with as many cells as its template has.
class BagMultiCellView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BagMultiCellView>& type);
    int GetNumCellsPerRow() const { return std::max(static_cast<int>(_cells.size()), 1); }
    void ShowItems(std::span<const Engine::Ref<Orvo::Currencies::CurrencyPocket>> pockets);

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
    void OnHide() override;

private:
    using Pocket = Orvo::Currencies::CurrencyPocket;

    void RefreshScroller();
    void OnCurrencyDisplayValueChanged(Pocket&, const Orvo::Currencies::CurrencyChange&) { RefreshScroller(); }
    int CellsPerRow() const;

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _emptyToggle;
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _currencyDefinitionsToDisplay;
    std::vector<Engine::Ref<Pocket>> _items;
};

}  // namespace Entities::Loadout
