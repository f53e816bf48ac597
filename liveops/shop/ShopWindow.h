#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/shop/ShopManager.h"

namespace Engine {
class RectTransform;
}
namespace Orvo::CustomUI {
class TabController;
class TabGroupController;
}  // namespace Orvo::CustomUI
namespace UI {
class AutoScroller;
}

namespace Entities::Shop {

// The shop: pages of sections. It opens at the one that the player is looking for.
class ShopWindowController : public Orvo::View::WindowController<ShopOpenContext> {
public:
    static void Describe(Engine::TypeBuilder<ShopWindowController>& type);
    // None, or one that it doesn't have, is the beginning.
    void ShowSection(const ShopSectionID* section);

protected:
    void PrepareToOpenWindow(const ShopOpenContext& context) override;
    void OnWindowOpening() override;
    void OnWindowOpened() override;
    void OnWindowClosed(bool onPreload) override;
    Orvo::Core::Param DefaultContext() const override { return ShopOpenContext(); }

private:
    struct Section {
        static void Describe(Engine::TypeBuilder<Section>& type);
        Engine::Ref<ShopSectionID> ID;
        Engine::Ref<Engine::RectTransform> ScrollTarget;
    };
    struct Page {
        static void Describe(Engine::TypeBuilder<Page>& type);
        Engine::Ref<Orvo::CustomUI::TabController> Tab;
        Engine::Ref<UI::AutoScroller> Scroller;
        std::vector<Section> Sections;
    };
    // With the page that has it; the first page for none.
    std::pair<const Page*, const Section*> Find(const ShopSectionID* section) const;

    void FollowSections(bool follow);
    void ShowUnlockedSections();

    Engine::Ref<Orvo::CustomUI::TabGroupController> _tabs;
    std::vector<Page> _pages;
    bool _followsSections = false;
};

struct PurchaseConfirmationContext {
    std::vector<Orvo::Currencies::CurrencyAmount> Prices;
};

// Asks whether the player means to spend that much. It closes with true when he does.
class PurchaseConfirmationWindowController : public Orvo::View::WindowController<PurchaseConfirmationContext> {
public:
    static void Describe(Engine::TypeBuilder<PurchaseConfirmationWindowController>& type);

protected:
    void PrepareToOpenWindow(const PurchaseConfirmationContext& context) override;

private:
    Orvo::CustomUI::DynamicStageObjectList<Orvo::Currencies::CurrencyDisplay> _displays;
};

}  // namespace Entities::Shop
