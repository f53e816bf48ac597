/*
 * Tests that a window with one page per tier opens at the tier asked for and hands the place it
 * was opened from to the offers on its pages. The window is built from JSON, then opened and
 * closed once for each case.
 */
#include "framework/ui/tests/WindowTest.h"
#include "framework/ui/widgets/scrolling/ScrollSnapView.h"
#include "framework/ui/window/WindowDetail.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/vip/VipManager.h"

namespace Entities::Vip {
namespace {

class VipWindowTest : public Orvo::View::WindowTest {};

TEST_F(VipWindowTest, OpensAtTheWantedTierAndKnowsWhereItWasOpened) {
    // The type names the page, its child and the path in `offer`, so the three must change
    // together. A page is as large as the view around it, so one page fills the view.
    auto tier = [](const char* type) {
        return fmt::format(
            R"({{"name": "{0} page", "components": [{{"$type": "RectTransform", "size": [100, 100]}}], "children": [{{"name": "{0}", "components": [
            "RectTransform", "OfferController", "OfferDisplay", {{"$type": "VipMembershipDisplay", "vipType": "{0}", "offer": "#circle/View/Pages/{0} page/{0}"}}]}}]}})",
            type);
    };
    AddWindow("circle", R"({"$type": "VipWindowController", "scrollSnap": "#circle/View"})",
              R"({"name": "View", "components": [{"$type": "RectTransform", "size": [100, 100]}, "Image",
                  {"$type": "ScrollRect", "content": "#circle/View/Pages", "vertical": false}, "ScrollSnapView"],
                  "children": [{"name": "Pages", "components": ["RectTransform"], "children": [)" +
                  tier("Basic") + ", " + tier("Premium") + "]}]}");
    Start();
    // Pages count from 0 in the order they are added, Basic before Premium. A default context
    // leads to page 0, and the last case shows that page 1 from the case before isn't kept.
    const std::pair<VIPWindowContext, int> cases[] = {{{}, 0}, {{"home", VipType::Premium}, 1}, {{"shop", VipType::Basic}, 0}};
    for (const auto& [context, page] : cases) {
        auto* detail = Definition("circle").OpenWindow(context);
        Run();
        auto& window = detail->GetWindowController()->GetObject();
        EXPECT_EQ(window.GetComponentInChildren<Orvo::CustomUI::ScrollSnapView>()->CurrentPage(), page);
        for (auto* offer : window.GetComponentsInChildren<Orvo::UniversalOffers::OfferDisplay>()) EXPECT_EQ(offer->LocationID(), context.LocationID);
        windows->CloseAllWindowsImmediately();
        Run();
    }
}

}  // namespace
}  // namespace Entities::Vip
