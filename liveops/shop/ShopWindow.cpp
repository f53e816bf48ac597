#include "liveops/shop/ShopWindow.h"

#include "engine/types/Type.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "framework/ui/widgets/scrolling/AutoScroller.h"
#include "framework/ui/widgets/tabs/TabGroup.h"

namespace Entities::Shop {

std::pair<const ShopWindowController::Page*, const ShopWindowController::Section*>
ShopWindowController::Find(const ShopSectionID* section) const {
    for (const Page& page : _pages) {
        auto found = std::ranges::find(page.Sections, section, [](const Section& each) { return each.ID.Get(); });
        if (section && found != page.Sections.end()) return {&page, &*found};
    }
    return {_pages.empty() ? nullptr : &_pages.front(), nullptr};
}

void ShopWindowController::PrepareToOpenWindow(const ShopOpenContext& context) {
    const Page* page = Find(context.SectionToScrollTo.Get()).first;
    if (page && _tabs) _tabs->SetInitialTab(page->Tab.Get());
}

void ShopWindowController::OnWindowOpening() {
    WindowController::OnWindowOpening();
    FollowSections(true);
    ShowUnlockedSections();
}

void ShopWindowController::OnWindowClosed(bool onPreload) {
    FollowSections(false);
    WindowController::OnWindowClosed(onPreload);
}

void ShopWindowController::FollowSections(bool follow) {
    if (std::exchange(_followsSections, follow) == follow) return;
    for (const Page& page : _pages) {
        for (const Section& section : page.Sections) {
            if (section.ID) section.ID->Follow(follow, {this, &ShopWindowController::ShowUnlockedSections});
        }
    }
}

void ShopWindowController::ShowUnlockedSections() {
    for (const Page& page : _pages) {
        for (const Section& section : page.Sections) {
            if (section.ID && section.ScrollTarget) section.ScrollTarget->GetObject().SetActive(section.ID->IsUnlocked());
        }
    }
}

void ShopWindowController::OnWindowOpened() {
    WindowController::OnWindowOpened();
    if (CurrentContext().SectionToScrollTo) ShowSection(CurrentContext().SectionToScrollTo.Get());
}

void ShopWindowController::ShowSection(const ShopSectionID* section) {
    auto [page, found] = Find(section);
    if (!page || !_tabs) return;
    if (_tabs->CurrentTab() != page->Tab.Get()) _tabs->SelectTab(page->Tab.Get());
    if (!page->Scroller) return;
    if (!found || !found->ScrollTarget) return page->Scroller->ScrollToTop();
    Engine::Layout::RebuildNow(GetObject());
    page->Scroller->ScrollTo(found->ScrollTarget.Get());
}

void PurchaseConfirmationWindowController::PrepareToOpenWindow(const PurchaseConfirmationContext& context) {
    int count = static_cast<int>(context.Prices.size());
    _displays.UpdateActiveStates(count);
    for (int i = 0; i < count; ++i) _displays[i].SetAmount(context.Prices[i]);
}

void ShopWindowController::Section::Describe(Engine::TypeBuilder<Section>& type) {
    type.Field("id", &Section::ID);
    type.Field("scrollTarget", &Section::ScrollTarget);
}
void ShopWindowController::Page::Describe(Engine::TypeBuilder<Page>& type) {
    type.Field("tab", &Page::Tab);
    type.Field("scroller", &Page::Scroller);
    type.Field("sections", &Page::Sections);
}
void ShopWindowController::Describe(Engine::TypeBuilder<ShopWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field("tabs", &ShopWindowController::_tabs);
    type.Field("pages", &ShopWindowController::_pages);
}
void PurchaseConfirmationWindowController::Describe(Engine::TypeBuilder<PurchaseConfirmationWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field("displays", &PurchaseConfirmationWindowController::_displays);
}
static const Engine::Described<ShopWindowController> shop;
static const Engine::Described<PurchaseConfirmationWindowController> confirmation;

}  // namespace Entities::Shop
