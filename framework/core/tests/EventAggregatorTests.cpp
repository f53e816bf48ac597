#include <gmock/gmock.h>

#include "framework/core/EventAggregator.h"

namespace Orvo::Core {
namespace {

using testing::ElementsAre;

struct Knock : IEvent {
    int count = 1;
};

struct Visitor : Engine::Tracked {
    Visitor(std::string& heard, char name) : heard(heard), name(name) {}
    void OnKnock(const Knock&) { heard += name; }
    std::string& heard;
    char name;
};

class EventAggregatorTest : public testing::Test {
protected:
    // What was heard of one event.
    std::string Heard() {
        heard.clear();
        aggregator.Trigger(Knock());
        return heard;
    }
    EventHandler<Knock> Says(char name) {
        return [this, name](const Knock&) { heard += name; };
    }

    std::string heard;
    Visitor a{heard, 'a'}, b{heard, 'b'};
    EventAggregator aggregator;
};

TEST_F(EventAggregatorTest, HighFirstThenNewestAndOnceIsOnce) {
    aggregator.Register<Knock>({&a, &Visitor::OnKnock});
    aggregator.RegisterOnce<Knock>({&b, &Visitor::OnKnock});
    aggregator.Register<Knock>(Says('H'), HandlerPriority::High);
    EXPECT_EQ(Heard(), "Hba");
    EXPECT_EQ(Heard(), "Ha");
    EXPECT_EQ(aggregator.GetNumberOfHandlers(), 2);
}

}  // namespace
}  // namespace Orvo::Core
