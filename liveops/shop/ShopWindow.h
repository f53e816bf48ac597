#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/shop/ShopManager.h"

namespace UI {
class AutoScroller;
}

namespace Entities::Shop {

// The pages and sections of the shop. Hides locked sections, and the tab of a page without any unlocked section.
class ShopPanelController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ShopPanelController>& type);
    // Sets the page that is shown first.
    void SetFirstPage(const ShopSectionID* section);
    // Shows the start of the shop if section is null or missing.
    void ShowSection(const ShopSectionID* section);
    // Returns the element above the offers.
    const Engine::StageObject* Heading() const;

protected:
    void OnCreate() override;
    void OnShow() override;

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

        bool HasUnlockedSection() const;
    };
    // Returns the section and its page. Returns the first page with an unlocked section if section is null or locked.
    std::pair<const Page*, const Section*> Find(const ShopSectionID* section) const;

    void ShowUnlockedSections();

    Engine::Ref<Orvo::CustomUI::TabGroupController> _tabs;
    std::vector<Page> _pages;
};

// The shop in a window above other features. Opens at the section that the player needs.
class ShopWindowController : public Orvo::View::WindowController<ShopOpenContext> {
public:
    static void Describe(Engine::TypeBuilder<ShopWindowController>& type);
    ShopPanelController* Panel() const { return _panel.Get(); }

protected:
    void PrepareToOpenWindow(const ShopOpenContext& context) override;
    void OnWindowOpened() override;
    Orvo::Core::Param DefaultContext() const override { return ShopOpenContext(); }

private:
    Engine::Ref<ShopPanelController> _panel;
};

// The shop as a screen of its own.
class ShopScreenController : public Orvo::View::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<ShopScreenController>& type);
    ShopPanelController* Panel() const { return _panel.Get(); }

protected:
    void PrepareScreen(const Orvo::Core::Params& params) override;
    void OnScreenOpened() override;

private:
    Engine::Ref<ShopPanelController> _panel;
    ShopOpenContext _context;
};

struct PurchaseConfirmationContext {
    std::vector<Orvo::Currencies::CurrencyAmount> Prices;
    Orvo::Currencies::Goods Goods;
};

// Asks the player to confirm the price. The result is true if the player confirms.
class PurchaseConfirmationWindowController : public Orvo::View::WindowController<PurchaseConfirmationContext> {
public:
    static void Describe(Engine::TypeBuilder<PurchaseConfirmationWindowController>& type);

protected:
    void PrepareToOpenWindow(const PurchaseConfirmationContext& context) override;

private:
    Orvo::CustomUI::DynamicStageObjectList<Orvo::Currencies::CurrencyDisplay> _displays;
    Orvo::View::ToggleRef _hasGoodsToggle;  // on if the window can show what is bought
    Orvo::View::TextRef _goodsName;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _goodsDisplay;
};

}  // namespace Entities::Shop
