/*
 * Shows what the player owns as rows of cells: first currencies, then the shards of skins.
 * RefreshScroller collects both into one flat list and reloads the recycling list, which asks the
 * window for the number of rows and for the content of each. A row takes its slice of the list and
 * passes one item to each cell. While the window is shown, changes of currencies or skins rebuild
 * the whole list.
 */
#include "game/meta/loadout/Bag.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/skins/GachaSkinViews.h"

namespace Entities::Loadout {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyPocket;
using Orvo::Currencies::ICurrencyManager;

// An item has a pocket, a skin or neither, which means an empty cell. Both toggles are set on each
// call, because a cell is reused for other items. The displays keep their old content if the item
// has nothing for them.
void BagItemDisplay::Initialize(const BagItem& item) {
    if (_emptyToggle) _emptyToggle->SetState(!item.Pocket && !item.Skin);
    if (_shardsToggle) _shardsToggle->SetState(static_cast<bool>(item.Skin));
    if (item.Pocket && _currencyDisplay) _currencyDisplay->SetAmount(item.Pocket->DisplayAmount());
    if (item.Pocket && _help) _help->DynamicAdditiveVisuals = {&item.Pocket->Definition().Visuals()};
    if (item.Skin && _shardsDisplay) _shardsDisplay->DisplayAmount(item.Skin.Get(), item.Skin->GachaCurrency());
}

// A row of the bag. Its template defines the number of cells.
class BagMultiCellView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BagMultiCellView>& type) { type.Field<&BagMultiCellView::_cells>(); }
    // At least 1, because RowCount divides by this number.
    int GetNumCellsPerRow() const { return std::max(static_cast<int>(_cells.size()), 1); }
    void ShowItems(std::span<const BagItem> items) {
        for (std::size_t i = 0; i < _cells.size(); ++i) {
            // Cells beyond the last item get a default BagItem, so that they don't keep showing
            // what the row held before. With 4 cells and 2 items, the last two cells are reset.
            if (_cells[i]) _cells[i]->Initialize(i < items.size() ? items[i] : BagItem());
        }
    }

private:
    std::vector<Engine::Ref<BagItemDisplay>> _cells;
};

static std::vector<Skins::AGachaSkinModule*> SkinModules() {
    std::vector<Skins::AGachaSkinModule*> modules;
    auto* skins = AGame::Service<Skins::SkinManager>();
    // Without a SkinManager the loop runs over an empty list, so callers need no check of their
    // own.
    for (const auto& module : skins ? skins->SkinModules() : std::vector<Engine::Ref<Skins::ASkinModuleDefinition>>()) {
        // Other kinds of skin modules are left out, because they aren't an AGachaSkinModule and so
        // can't be asked for shards.
        if (auto* collected = Engine::As<Skins::AGachaSkinModule>(module.Get())) modules.push_back(collected);
    }
    return modules;
}

// The window is also the data source of its list. Row numbers refer to _items, so each change of
// _items must be followed by a reload.
class BagWindowController : public Orvo::View::WindowController<>, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<BagWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&BagWindowController::_scroller, &BagWindowController::_emptyToggle>();
        type.Field("currencies", &BagWindowController::_currencyDefinitionsToDisplay).FormerName("currencyDefinitionsToDisplay");
    }
    // Rounds up, so that a partly filled row counts: 10 items in rows of 4 give (10 + 3) / 4 = 3
    // rows. No items give 3 / 4 = 0.
    int RowCount() const override { return (static_cast<int>(_items.size()) + CellsPerRow() - 1) / CellsPerRow(); }
    void ShowRow(int index, Engine::StageObject& object) override {
        auto* row = object.GetComponent<BagMultiCellView>();
        if (!row) return;
        // The index must be below RowCount, or the slice would start behind the end of _items.
        // With 10 items in rows of 4, row 2 starts at 8 and gets min(4, 10 - 8) = 2 items.
        std::size_t start = static_cast<std::size_t>(index) * row->GetNumCellsPerRow();
        row->ShowItems(std::span(_items).subspan(start, std::min<std::size_t>(row->GetNumCellsPerRow(), _items.size() - start)));
    }

protected:
    void PrepareToOpenWindow() override {
        // The source is set before the refresh, because the reload needs it to fill the rows.
        if (_scroller) _scroller->SetSource(this);
        RefreshScroller();
    }
    void OnShow() override {
        if (auto* currencies = AGame::Service<ICurrencyManager>()) {
            ListenWhileShown(currencies->SignalOnCurrencyDisplayValueChange(), {this, &BagWindowController::RefreshScroller});
        }
        for (auto* module : SkinModules()) ListenWhileShown(module->SkinsChangedSignal, {this, &BagWindowController::RefreshScroller});
    }

private:
    using Pocket = Orvo::Currencies::CurrencyPocket;

    void AddShards() {
        for (auto* module : SkinModules()) {
            for (auto* skin : module->GetAllGachaSkins()) {
                // Skins without shards take up no cell.
                if (skin->GachaCurrency() > 0) _items.push_back({nullptr, skin});
            }
        }
    }
    void RefreshScroller() {
        _items.clear();
        auto* currencies = AGame::Service<ICurrencyManager>();
        for (const auto& currency : _currencyDefinitionsToDisplay) {
            // An empty entry in the list of currencies, or a missing currency manager, gives no
            // pocket and is skipped.
            CurrencyPocket* pocket = currencies && currency ? currencies->GetCurrencyPocket(currency.Get()) : nullptr;
            // Amounts below 1 are left out. The items keep the order in which the currencies are
            // configured.
            if (pocket && pocket->Value() >= 1) _items.push_back({pocket, nullptr});
        }
        AddShards();
        // Set after the shards were added, so the hint for an empty bag appears only if both kinds
        // are missing.
        if (_emptyToggle) _emptyToggle->SetState(_items.empty());
        if (_scroller) _scroller->Reload();
    }
    // Asks the template, because the number of rows is needed before a row exists. ShowRow asks
    // the row itself, so rows must have as many cells as the template. Without a BagMultiCellView,
    // each item counts as a row.
    int CellsPerRow() const {
        auto* row = _scroller->Template() ? _scroller->Template()->GetComponent<BagMultiCellView>() : nullptr;
        return row ? row->GetNumCellsPerRow() : 1;
    }

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _emptyToggle;
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _currencyDefinitionsToDisplay;
    std::vector<BagItem> _items;
};

// Initialize checks each of these fields for null, so a cell may leave out the parts it doesn't
// show.
void BagItemDisplay::Describe(Engine::TypeBuilder<BagItemDisplay>& type) {
    type.Fields<&BagItemDisplay::_currencyDisplay, &BagItemDisplay::_emptyToggle, &BagItemDisplay::_shardsDisplay, &BagItemDisplay::_shardsToggle,
                &BagItemDisplay::_help>();
}

}  // namespace Entities::Loadout
