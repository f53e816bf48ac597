/*
 * Checks a list that makes items from a model on demand, hides those it doesn't need, adopts items
 * already placed under its parent, and passes on their clicks. Tests read the active states as a
 * string of digits, one for each item in list order.
 */
#include "engine/Application.h"
#include "engine/types/Type.h"
#include "framework/ui/widgets/lists/DynamicButtonList.h"

namespace Orvo::CustomUI {
namespace {

class Item : public Engine::Component, public IClickableComponent {
public:
    static void Describe(Engine::TypeBuilder<Item>&) {}
    Engine::Signal<IClickableComponent&>& OnClicked() override { return _clicked; }

private:
    Engine::Signal<IClickableComponent&> _clicked;
};
const Engine::Described<Item> described;

class DynamicLists : public testing::Test {
protected:
    std::string Active() {
        std::string active;
        for (Item& item : list.Items()) active += item.GetObject().IsActive() ? '1' : '0';
        return active;
    }

    // Declared first because members are created in this order and destroyed in reverse. The stage
    // objects below need a running application.
    Engine::Application application;
    Item& model = Engine::StageObject::Create("model").AddComponent<Item>();
    Engine::StageObject& parent = Engine::StageObject::Create("parent");
    DynamicButtonList<Item> list{&model, &parent};
};

TEST_F(DynamicLists, CreatesMissingItemsAndHidesUnusedItems) {
    // An index below zero gives null and creates nothing. Asking for index 3 creates 0 to 3, hence
    // the count of 4.
    EXPECT_EQ(list.GetObjectAt(-1), nullptr);
    EXPECT_EQ(&list[3].GetObject(), parent.Children()[3].get());
    EXPECT_EQ(list.Count(), 4);
    list.UpdateActiveStates(2);
    EXPECT_EQ(Active(), "1100");
    // With false, missing items aren't created, so a request for nine activates the four that
    // exist.
    list.UpdateActiveStates(9, false);
    EXPECT_EQ(Active(), "1111");
    list.UpdateActiveStates(0);
    EXPECT_EQ(Active(), "0000");
    // The destroyed item drops out of the list by itself, which leaves three digits.
    Engine::DestroyNow(&list[1].GetObject());
    list.ActivateAll();
    EXPECT_EQ(Active(), "111");
}

TEST_F(DynamicLists, IncludesEachExistingItemOnce) {
    list[0];
    Engine::StageObject::Create("no item", &parent);
    Engine::StageObject::Create("item", &parent).AddComponent<Item>();
    // Of the three children, one is in the list already and one has no Item, so a single one is
    // added. A second search finds nothing new.
    EXPECT_EQ(list.TryFindAndIncludeExistingObjects(), 1);
    EXPECT_EQ(list.TryFindAndIncludeExistingObjects(), 0);
    EXPECT_EQ(list.Count(), 2);
}

TEST_F(DynamicLists, UsesPlacedItemsFirstAndHidesTheRest) {
    for (int i = 0; i < 3; ++i) Engine::StageObject::Create("placed", &parent).AddComponent<Item>();
    // This list has no model and can't create items. UpdateActiveStates has to pick up the placed
    // ones without a separate search.
    DynamicButtonList<Item> designed;
    designed.SetParent(&parent);
    designed.UpdateActiveStates(1);
    EXPECT_EQ(designed.Count(), 3);
    EXPECT_TRUE(parent.Children()[0]->IsActive());
    EXPECT_FALSE(parent.Children()[1]->IsActive() || parent.Children()[2]->IsActive());
}

TEST_F(DynamicLists, ReportsTheClickedItem) {
    std::string received;
    list.OnButtonClicked.AddListener([&](Item& item) { received += item.Name() + " "; });
    list.OnButtonClickedIndex.AddListener([&](int index) { received += std::to_string(index) + " "; });
    Engine::StageObject::Create("adopted", &parent).AddComponent<Item>();
    list.TryFindAndIncludeExistingObjects();
    // The adopted object is item 0, so asking for item 1 clones the model. Both kinds of items
    // must report their clicks, the item first and then its index.
    list[1].OnClicked().Dispatch(list[1]);
    list[0].OnClicked().Dispatch(list[0]);
    EXPECT_EQ(received, "model(Clone) 1 adopted 0 ");
}

}  // namespace
}  // namespace Orvo::CustomUI
