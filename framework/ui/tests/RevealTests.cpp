/*
 * Checks that a screen's reveal runs its show animations together, ends with the longest one and
 * stops on request, and that the task around it keeps a loading overlay up meanwhile. Animations
 * are replaced by plain waiting times, so the frames that a test runs decide exactly what has
 * ended. A game object is created first in each test, because the reveal controller and the
 * overlay are found as services of the game.
 */
#include "engine/Application.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/ui/view/ScreenRevealAnimations.h"

namespace Entities::Utils {
namespace {

// A segment without any visible effect, which only makes its sequence last for the given number of
// seconds.
struct Wait : Orvo::Tweening::ATweenSegment {
    void AddToSequence(Engine::Sequence& sequence) const override { sequence.AppendInterval(seconds); }
    float seconds = 1;
};

TEST(ScreenReveal, EndsWithItsLongestAnimation) {
    Engine::Application application;
    Engine::StageObject::Create("game").AddComponent<Orvo::Core::DefaultGame>();
    Engine::StageObject& object = Engine::StageObject::Create("screen");
    auto& reveal = object.AddComponent<PlayScreenRevealAnimationController>();
    for (float seconds : {1.0f, 2.0f}) {
        auto& animation = object.AddComponent<Orvo::Tweening::TweenAnimationController>();
        auto wait = std::make_unique<Wait>();
        wait->seconds = seconds;
        animation.Segments.Segments.push_back(std::move(wait));
        // The controller holds a pointer to the component, which belongs to the screen object.
        reveal.ShowAnimations.push_back(&animation);
    }
    EXPECT_EQ(Orvo::Core::AGame::Service<PlayScreenRevealAnimationController>(), &reveal);
    Engine::Task<> shown = reveal.PlayShowAnimation();
    application.Frame(1.5);
    // After 1.5 s the animation of 1 s has ended and the one of 2 s hasn't. At 2.1 s both have.
    EXPECT_FALSE(shown.IsDone());
    application.Frame(0.6);
    EXPECT_TRUE(shown.IsDone());

    std::stop_source stop;
    Engine::Task<> stopped = reveal.PlayShowAnimation(stop.get_token());
    stop.request_stop();
    // The stop takes effect inside request_stop(), without another frame, and also ends the
    // animations themselves.
    EXPECT_EQ(stopped.Status(), Engine::TaskStatus::Cancelled);
    EXPECT_FALSE(reveal.ShowAnimations[0]->IsPlaying());
}

class Shell : public Orvo::Core::AServiceManager<Shell>, public IMenuLoadingOverlay {
public:
    void ShowInvisibleLoadingOverlay() override { ++covers; }
    void HideInvisibleLoadingOverlay() override { --covers; }
    // Goes up when the overlay is shown and down when it is hidden, so 0 means that the calls are
    // balanced and a second hide would give -1.
    int covers = 0;
};

TEST(ScreenReveal, PlaysOnceWithTheLoadingOverlayShown) {
    Engine::Application application;
    Engine::StageObject::Create("game").AddComponent<Orvo::Core::DefaultGame>();
    PlayScreenRevealAnimationTask task;
    EXPECT_TRUE(task.Execute({}).IsDone());  // there is no animation controller yet, so the task ends immediately

    auto& shell = Engine::StageObject::Create("shell").AddComponent<Shell>();
    Engine::StageObject& object = Engine::StageObject::Create("screen");
    auto& animation = object.AddComponent<Orvo::Tweening::TweenAnimationController>();
    animation.Segments.Segments.push_back(std::make_unique<Wait>());
    object.AddComponent<PlayScreenRevealAnimationController>().ShowAnimations.push_back(&animation);
    std::stop_source stop;
    Engine::Task<> revealing = task.Execute(stop.get_token());
    EXPECT_EQ(shell.covers, 1);
    stop.request_stop();
    // The task ends as soon as it is stopped, long before the wait of 1 s is over, and has to
    // remove the overlay on this path too.
    EXPECT_TRUE(revealing.IsDone());
    EXPECT_EQ(shell.covers, 0);
    // The same task doesn't play again, even though its animation was cut short; otherwise it
    // would still be waiting here. The first Execute, which found no controller, didn't use up its
    // one turn.
    EXPECT_TRUE(task.Execute({}).IsDone());
    EXPECT_EQ(shell.covers, 0);
}

}  // namespace
}  // namespace Entities::Utils
