/*
 * Shows the pages of the shop and takes the player to the section they need, in a window or on a
 * screen. Both controllers drive the panel in two steps: they choose the first tab before opening
 * and scroll once they are open. The panel resolves each request with Find, which falls back to
 * the first page that has something unlocked. While shown, it also listens to the requirements of
 * its sections and updates what is visible. A separate controller fills the window that asks the
 * player to confirm a price.
 */
#include "liveops/shop/ShopWindow.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollRect.h"
#include "framework/ui/widgets/scrolling/AutoScroller.h"
#include "framework/ui/widgets/tabs/TabGroup.h"

namespace Entities::Shop {

bool ShopPanelController::Page::HasUnlockedSection() const {
    return std::ranges::any_of(Sections, [](const Section& section) { return section.ID && section.ID->IsUnlocked(); });
}

// The returned pointers point into _pages, so they are valid only while that vector stays
// unchanged.
std::pair<const ShopPanelController::Page*, const ShopPanelController::Section*> ShopPanelController::Find(const ShopSectionID* section) const {
    for (const Page& page : _pages) {
        auto found = std::ranges::find(page.Sections, section, [](const Section& each) { return each.ID.Get(); });
        // Without the null check, a null section would match an entry whose ID isn't set.
        if (section && section->IsUnlocked() && found != page.Sections.end()) return {&page, &*found};
    }
    auto first = std::ranges::find_if(_pages, &Page::HasUnlockedSection);
    // A page without a section tells the caller to show the top of that page. Both are null if
    // nothing in the shop is unlocked.
    return {first == _pages.end() ? nullptr : &*first, nullptr};
}

void ShopPanelController::SetFirstPage(const ShopSectionID* section) {
    const Page* page = Find(section).first;
    if (page && _tabs) _tabs->SetInitialTab(page->Tab.Get());
}

// Scrolls to the top of a page when the player clicks its tab.
void ShopPanelController::OnCreate() {
    AViewBehaviour::OnCreate();
    for (const Page& page : _pages) {
        if (!page.Tab || !page.Scroller) continue;
        for (const auto& button : page.Tab->Buttons()) {
            if (button)
                button->Clicked.AddListener([scroller = page.Scroller] {
                    // The listener holds its own reference to the scroller, so it doesn't depend
                    // on the page or the loop variable.
                    if (scroller) scroller->ScrollToTop({.immediate = true});
                });
        }
    }
}

void ShopPanelController::OnShow() {
    AViewBehaviour::OnShow();
    for (const Page& page : _pages) {
        for (const Section& section : page.Sections) {
            auto* requirement = section.ID ? section.ID->Requirement() : nullptr;
            if (requirement) ListenWhileShown(*requirement, {this, &ShopPanelController::ShowUnlockedSections});
        }
    }
    // Catches up with requirements that changed while the panel was hidden, since the listeners
    // above work only while it is shown.
    ShowUnlockedSections();
}

void ShopPanelController::ShowUnlockedSections() {
    for (const Page& page : _pages) {
        for (const Section& section : page.Sections) {
            // A section without a scroll target can't be hidden here, but it still counts when the
            // tab of its page is decided.
            if (section.ID && section.ScrollTarget) section.ScrollTarget->GetObject().SetActive(section.ID->IsUnlocked());
        }
        if (page.Tab) page.Tab->GetObject().SetActive(page.HasUnlockedSection());
    }
    // Must come after the loop, which may just have hidden the current tab. The player is moved
    // only in that case, and otherwise stays on the chosen page. If nothing is unlocked, there is
    // no page to move to and the selection stays as it is.
    bool isPageGone = _tabs && _tabs->CurrentTab() && !_tabs->CurrentTab()->GetObject().IsActive();
    const Page* first = isPageGone ? Find(nullptr).first : nullptr;
    if (first) _tabs->SelectTab(first->Tab.Get());
}

// OpenShop places its message beside this element.
const Engine::StageObject* ShopPanelController::Heading() const { return _tabs ? &_tabs->GetObject() : nullptr; }

void ShopPanelController::ShowSection(const ShopSectionID* section) {
    auto [page, found] = Find(section);
    if (!page || !_tabs) return;
    if (_tabs->CurrentTab() != page->Tab.Get()) _tabs->SelectTab(page->Tab.Get());
    auto* content = page->Scroller ? page->Scroller->AttachedScroller().Content() : nullptr;
    if (!content) return;
    Engine::Layout::RebuildNow(content->GetObject());  // because the window can open within one long frame, before its first layout
    // Also resets a page that was scrolled before, so that a request without a usable section
    // doesn't end at an old position.
    if (!found || !found->ScrollTarget) return page->Scroller->ScrollToTop();
    page->Scroller->ScrollTo(found->ScrollTarget.Get());
}

void ShopWindowController::PrepareToOpenWindow(const ShopOpenContext& context) { _panel->SetFirstPage(context.SectionToScrollTo.Get()); }

void ShopWindowController::OnWindowOpened() {
    WindowController::OnWindowOpened();
    _panel->ShowSection(CurrentContext().SectionToScrollTo.Get());
}

void ShopScreenController::PrepareScreen(const Orvo::Core::Params& params) {
    auto* context = Orvo::Core::ParamsExtensions::TryGetParam<ShopOpenContext>(params);
    // Without the parameter, the context is reset, so a section from an earlier visit isn't used
    // again.
    _context = context ? *context : ShopOpenContext();
    _panel->SetFirstPage(_context.SectionToScrollTo.Get());
}

void ShopScreenController::OnScreenOpened() { _panel->ShowSection(_context.SectionToScrollTo.Get()); }

void PurchaseConfirmationWindowController::PrepareToOpenWindow(const PurchaseConfirmationContext& context) {
    _displays.ShowAll(context.Prices, [](auto& display, const auto& price) { display.SetAmount(price); });
    const auto& [name, reward] = context.Goods;
    // The name and the reward are optional independently of each other. Goods with a name but no
    // reward turn the toggle on, show the name and hide the reward display.
    Orvo::View::SetToggle(_hasGoodsToggle, !name.empty() || reward);
    Orvo::View::SetText(_goodsName, name);
    if (_goodsName) _goodsName->GetObject().SetActive(!name.empty());
    ShowReward(_goodsDisplay, reward);
    if (_goodsDisplay) _goodsDisplay->GetObject().SetActive(reward != nullptr);
}

void ShopPanelController::Section::Describe(Engine::TypeBuilder<Section>& type) {
    // A section without an ID never counts as unlocked, and Find never returns it.
    type.Field("id", &Section::ID).Needed("ShopTab has a null section assigned.");
    type.Field<&Section::ScrollTarget>();
}
void ShopPanelController::Page::Describe(Engine::TypeBuilder<Page>& type) { type.Fields<&Page::Tab, &Page::Scroller, &Page::Sections>(); }
void ShopPanelController::Describe(Engine::TypeBuilder<ShopPanelController>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&ShopPanelController::_tabs, &ShopPanelController::_pages>();
}
void ShopWindowController::Describe(Engine::TypeBuilder<ShopWindowController>& type) {
    type.Base<BaseWindowController>();
    // The controller uses the panel without a null check, so it must be assigned. The same holds
    // for the screen below.
    type.Field<&ShopWindowController::_panel>().Needed();
}
void ShopScreenController::Describe(Engine::TypeBuilder<ShopScreenController>& type) {
    type.Base<BaseScreenController>();
    type.Field<&ShopScreenController::_panel>().Needed();
}
void PurchaseConfirmationWindowController::Describe(Engine::TypeBuilder<PurchaseConfirmationWindowController>& type) {
    type.Base<BaseWindowController>();
    using Self = PurchaseConfirmationWindowController;
    type.Fields<&Self::_displays, &Self::_hasGoodsToggle, &Self::_goodsName, &Self::_goodsDisplay>();
}

}  // namespace Entities::Shop
