/*
 * Checks in which order a tree of views is shown, hidden, linked and sent events. Test views
 * append "+name" or "-name" to a shared string when they appear or disappear, and each test
 * compares and empties it after every action. Callbacks that run while a view is being shown let
 * the tests change the tree in the middle of a traversal.
 */
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/objects/Scene.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::View {
namespace {

std::string told;

class Label : public AViewBehaviour {
public:
    std::function<void()> whenShown;

protected:
    void OnShow() override {
        // Recorded before the callback runs, so a view whose callback throws or destroys it still
        // leaves its mark.
        told += "+" + GetObject().Name() + " ";
        if (whenShown) whenShown();
        if (!news) return;
        ListenWhileShown(*news, {this, &Label::OnNews});
        // Registers the same handler a second time on purpose: a dispatched number must still
        // arrive once.
        ListenWhileShown(*news, {this, &Label::OnNews});
    }
    void OnHide() override { told += "-" + GetObject().Name() + " "; }
    void OnNews(int number) { told += std::to_string(number) + " "; }

public:
    // Must be set before the view is shown, since `OnShow` reads it; null means that the view
    // listens to nothing.
    Utils::SafeSignal<int>* news = nullptr;
};

class Panel : public ParentViewBehaviour {
public:
    std::string consumes;
    void HandleGameEvent(std::string_view eventID, bool& stop, const std::any&) override {
        told += std::string(eventID) + "@" + GetObject().Name() + " ";
        stop = eventID == consumes;
    }

protected:
    void OnShow() override { told += "+" + GetObject().Name() + " "; }
    void OnHide() override { told += "-" + GetObject().Name() + " "; }
};

class ViewTree : public testing::Test {
protected:
    template <class T>
    T& Make(std::string name, Engine::Component* parent = nullptr) {
        // The object gets its parent before the component is added, so the view can find the
        // parent view and link itself.
        return Engine::StageObject::Create(std::move(name), parent ? &parent->GetObject() : nullptr).AddComponent<T>();
    }
    // Returns the record and empties it, so each expectation covers just what happened since the
    // last call.
    std::string Received() { return std::exchange(told, ""); }

    Engine::Application application;
    // The order of these members builds the tree from the top down and fixes the link order a, b.
    Panel& root = Make<Panel>("root");
    Panel& panel = Make<Panel>("panel", &root);
    Label& a = Make<Label>("a", &panel);
    Label& b = Make<Label>("b", &panel);
    // Initialised last, which discards whatever the construction above recorded.
    std::string start = Received();
};

TEST_F(ViewTree, ShowsChildrenInLinkOrderAndTheirParentAfterThem) {
    root.OnShowView(nullptr);
    EXPECT_EQ(Received(), "+a +b +panel +root ");
    root.OnShowView(nullptr);
    EXPECT_EQ(Received(), "");
    panel.SetForceHidden(true);
    EXPECT_EQ(Received(), "-a -b -panel ");
    panel.SetForceHidden(false);
    EXPECT_EQ(Received(), "+a +b +panel ");
    // A view added to a visible parent is shown at once.
    Make<Label>("c", &panel);
    EXPECT_EQ(Received(), "+c ");
}

TEST_F(ViewTree, ReceivesSignalsOnlyWhileShown) {
    auto news = std::make_unique<Utils::SafeSignal<int>>();
    a.news = news.get();
    root.OnShowView(nullptr);
    Received();
    news->Dispatch(1);
    EXPECT_EQ(Received(), "1 ");
    a.SetForceHidden(true);
    news->Dispatch(2);
    a.SetForceHidden(false);
    news->Dispatch(3);
    EXPECT_EQ(Received(), "-a +a 3 ");
    // The signal dies before its listener is hidden, so hiding must not touch it any more.
    news.reset();
    a.SetForceHidden(true);
    EXPECT_EQ(Received(), "-a ");
}

TEST_F(ViewTree, InactiveViewIsShownWhenActivated) {
    panel.GetObject().SetActive(false);
    Received();
    root.OnShowView(nullptr);
    EXPECT_EQ(Received(), "+root ");
    panel.GetObject().SetActive(true);
    EXPECT_EQ(Received(), "+a +b +panel ");
    panel.GetObject().SetActive(false);
    EXPECT_EQ(Received(), "-a -b -panel ");
}

TEST_F(ViewTree, ChildrenCanThrowUnlinkOrBeDestroyedWhileShown) {
    Label& c = Make<Label>("c", &panel);
    Label& d = Make<Label>("d", &panel);
    // Three disturbances during one traversal: "a" throws, "b" unlinks itself and "a", and "c"
    // destroys itself. The siblings after them, the panel and the root must still be shown, and
    // "d" must not be passed over when the list shrinks.
    a.whenShown = [] { throw std::runtime_error("broken"); };
    b.whenShown = [&] {
        a.UnlinkFromParentBehaviour();
        b.UnlinkFromParentBehaviour();
    };
    c.whenShown = [&] { Engine::DestroyNow(&c.GetObject()); };
    root.OnShowView(nullptr);
    EXPECT_EQ(Received(), "+a +b +c -c +d +panel +root ");
    EXPECT_TRUE(d.IsVisible());
    EXPECT_FALSE(b.IsLinked());
}

TEST_F(ViewTree, ChildCanHideItsParentWhileItIsBeingShown) {
    a.whenShown = [&] { panel.SetForceHidden(true); };
    root.OnShowView(nullptr);
    // Once hidden, the panel must not go on showing "b" or itself. "-b" appears although "b" was
    // never shown, because this is its first hide; in the second half it is hidden already and
    // stays silent.
    EXPECT_EQ(Received(), "+a -a -b -panel +root ");
    a.whenShown = [&] {
        // Cleared first, because showing the panel again calls this callback anew and would
        // otherwise recurse without end.
        a.whenShown = nullptr;
        panel.SetForceHidden(true);
        panel.SetForceHidden(false);
    };
    panel.SetForceHidden(false);
    EXPECT_EQ(Received(), "+a -a -panel +a +b +panel ");
}

TEST_F(ViewTree, EventsReachTheParentsUntilConsumed) {
    panel.consumes = "click";
    a.SendGameEvent("click");
    EXPECT_EQ(Received(), "click@panel ");
    a.SendGameEvent("close");
    EXPECT_EQ(Received(), "close@panel close@root ");
    // With true as the last argument the sender's own handler is left out, so the event begins at
    // the root.
    panel.SendGameEvent("close", {}, true);
    EXPECT_EQ(Received(), "close@root ");
}

TEST_F(ViewTree, MovedViewIsLinkedToItsNewParent) {
    root.OnShowView(nullptr);
    Panel& other = Make<Panel>("other");
    // Puts the new parent into the hidden state, so that moving "a" there has to hide it.
    other.OnHideView(nullptr);
    Received();
    a.GetObject().SetParent(&other.GetObject());
    EXPECT_EQ(Received(), "-a ");
    EXPECT_TRUE(other.IsViewBehaviorLinked(a));
    EXPECT_FALSE(panel.IsViewBehaviorLinked(a));
    // Destroys the component but not its object, so "b" survives without a parent view. "a" has
    // moved away and isn't hidden again.
    Engine::DestroyNow(&panel);
    EXPECT_EQ(Received(), "-b -panel ");
    EXPECT_FALSE(b.IsLinked());
    EXPECT_FALSE(b.IsDestroyed());
}

}  // namespace
}  // namespace Orvo::View
