/*
 * Plays actions through a sequencer frame by frame and checks what they do and in which order.
 * Notes append their text to a shared string. After advances the application by one frame, updates
 * the sequencer once, and returns and clears that string, so an expectation covers exactly one
 * frame. The later tests let actions throw, get reused, or destroy themselves or their sequencer
 * while they run.
 */
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/objects/StageObject.h"
#include "engine/tween/Animate.h"
#include "engine/ui/Graphic.h"
#include "framework/scheduling/sequencer/SequenceActions.h"
#include "framework/scheduling/sequencer/Sequencer.h"

namespace Orvo::SequenceActions {
namespace {

class SequencerTest : public testing::Test {
protected:
    Engine::Action<> Note(std::string what) {
        return Engine::Action<>([this, what] { received += what; });
    }
    std::string After(double seconds) {
        application.Frame(seconds);
        sequencer.OnUpdate();
        return std::exchange(received, "");
    }

    // Declared before the sequencer, so it is created first and destroyed after it.
    Engine::Application application;
    Sequencer sequencer;
    std::string received;
};

TEST_F(SequencerTest, PlaysInOrderAndWaitsForDelays) {
    sequencer.Append(Note("a"));
    sequencer.Append(Note("b"), 0.5f);
    sequencer.Append(Note("c"));
    EXPECT_EQ(After(0.25), "a");
    EXPECT_EQ(After(0.25), "");
    EXPECT_EQ(After(0.25), "");
    // "b" comes three frames after "a", although two frames already add up to its delay of 0.5
    // seconds. "c" has no delay and follows in the same frame.
    EXPECT_EQ(After(0.25), "bc");
    EXPECT_TRUE(sequencer.IsCompleted());
    sequencer.Append(Note("d"));
    EXPECT_EQ(After(0.25), "d");
}

TEST_F(SequencerTest, FadesColours) {
    auto& graphic = Engine::StageObject::Create("Flash").AddComponent<Engine::Graphic>();
    auto fade = std::make_shared<GraphicColorSequenceAction>(&graphic, Engine::Color(1, 0, 0, 0), 0.5f, true);
    sequencer.AddSingleImmediate(fade);
    // Set after the fade was added but before its first update. Halfway from (0, 0, 1, 1) to (1,
    // 0, 0, 0) is (0.5, 0, 0.5, 0.5).
    graphic.SetColor({0, 0, 1, 1});
    After(0.25);
    EXPECT_EQ(graphic.GetColor(), Engine::Color(0.5f, 0, 0.5f, 0.5f)) << "The fade starts at the current colour";
    After(0.25);
    EXPECT_EQ(graphic.GetColor(), Engine::Color(1, 0, 0, 0));
    EXPECT_FALSE(graphic.IsEnabled());
    fade->Reset(0, false, false);
    sequencer.AddSingleImmediate(fade);
    // The action outlives its target here and must still complete, or it would stay in the
    // sequencer.
    Engine::DestroyNow(&graphic.GetObject());
    After(0.5);
    EXPECT_TRUE(fade->IsCompleted());
}

TEST_F(SequencerTest, PrependsBeforeOrAfterTheCurrentAction) {
    auto wait = std::make_shared<WaitingSequenceAction>();
    sequencer.Append(wait);
    sequencer.Append(Note("last"));
    After(0.1);
    sequencer.Prepend(Note("next "), 0);
    // With false the action goes before the current one, so it runs although `wait` still blocks
    // the sequence. "next " stands behind `wait` and has to wait for it.
    sequencer.Prepend(Note("first "), 0, false);
    EXPECT_EQ(After(0.1), "first ");
    wait->IsFinished = true;
    EXPECT_EQ(After(0.1), "next last");
}

TEST_F(SequencerTest, TracksRunInParallelAndAreRemovedWhenDone) {
    auto wait = std::make_shared<WaitingSequenceAction>();
    sequencer.Append(wait, "x.y");
    sequencer.Append(Note("main"));
    Engine::Task<> end = WaitForSequenceEnd(&sequencer, "x");
    EXPECT_EQ(After(0.1), "main");
    EXPECT_EQ(wait->GetTrackPath(), (std::vector<std::string>{"[Sequence]", "x", "y", "[WaitingSequenceAction]"}));
    // The lookup doesn't resolve a dotted path, even while the action in the nested track is still
    // waiting.
    EXPECT_EQ(sequencer.GetTrackSequence("x.y"), nullptr);
    wait->IsFinished = true;
    After(0.1);
    EXPECT_EQ(sequencer.GetTrackSequence("x"), nullptr);
    After(0.1);
    EXPECT_TRUE(end.IsDone());
}

TEST_F(SequencerTest, AnActionThatWasRemovedInTheSameFrameDoesNotRun) {
    auto removed = std::make_shared<CallbackSequenceAction>(Note("removed"));
    sequencer.AddSingleImmediate(removed);
    // The remover is added second, but it has to take effect before the other action gets its turn
    // in the same frame.
    sequencer.AddSingleImmediate(std::make_shared<CallbackSequenceAction>(Engine::Action<>([&] { sequencer.RemoveSingleImmediate(*removed); })));
    EXPECT_EQ(After(0.1), "");
}

TEST_F(SequencerTest, ContinuesIfAnActionThrows) {
    sequencer.Append([] { throw std::runtime_error("broken"); });
    sequencer.Append(Note("next"));
    EXPECT_EQ(After(0.1), "next");
    // The return type is spelled out because a lambda that only throws would return void, which is
    // no condition.
    sequencer.AddSingleImmediate(std::make_shared<WaitWhileSequenceAction>([]() -> bool { throw std::runtime_error("broken"); }));
    sequencer.Append(Note("a"));
    EXPECT_EQ(After(0.1), "a");
    sequencer.AddSingleImmediate(std::make_shared<CallbackSequenceAction>(Note("b")));
    EXPECT_EQ(After(0.1), "b");
}

TEST_F(SequencerTest, ResumesARoutineThatPausedItself) {
    struct Visit : ARoutineSequenceAction {
        Engine::Steps RoutineMethod() override {
            *received += "a";
            // The routine runs on to its next co_await, and only there does the pause hold it
            // back. "b" then has to wait for Play, however many frames pass.
            Pause();
            co_await Engine::NextStep();
            *received += "b";
            co_await Engine::NextStep();
            *received += "c";
        }
        std::string* received;
    };
    auto visit = std::make_shared<Visit>();
    visit->received = &received;
    sequencer.AddSingleImmediate(visit);
    EXPECT_EQ(After(0.1), "a");
    EXPECT_EQ(After(0.1), "");
    visit->Play();
    EXPECT_EQ(After(0.1), "b");
    EXPECT_EQ(After(0.1), "c");
    EXPECT_TRUE(visit->IsCompleted());
}

TEST_F(SequencerTest, ARoutineContinuesAfterAReset) {
    // The string is a parameter and not a capture, because a coroutine copies its parameters into
    // its frame, while captures stay in the lambda object.
    auto steps = [](std::string& received) -> Engine::Steps {
        for (char step : {'a', 'b', 'c'}) {
            received += step;
            co_await Engine::NextStep();
        }
    };
    auto action = std::make_shared<RoutineSequenceAction>(steps(received));
    sequencer.AddSingleImmediate(action);
    EXPECT_EQ(After(0.1), "a");
    action->Reset(0, false, false);
    // Reset leaves the coroutine where it stands: "b" follows, not "a" again.
    EXPECT_EQ(After(0.1), "b");
    EXPECT_EQ(After(0.1), "c");
}

TEST_F(SequencerTest, AnActionCanBeResetAndReused) {
    float value = 0;
    auto tween = [&](float end) {
        return &Engine::Animate<float>([&] { return value; }, [&](float v) { value = v; }, end, 1).SetEase(Engine::Ease::Linear);
    };
    auto action = std::make_shared<FluentSequenceAction>(tween(10));
    sequencer.AddSingleImmediate(action);
    After(0.5);
    After(0.5);
    // The first frame only starts the tween. The second moves it by 0.5 of its 1 second, which is
    // 5 of 10 with linear easing.
    EXPECT_FLOAT_EQ(value, 5);
    // Reset returns false while the action is still playing, and true below, where it has already
    // become inactive.
    EXPECT_FALSE(action->Reset(tween(20), 0, false, false));
    After(0.5);
    After(1);
    EXPECT_FLOAT_EQ(value, 20);
    After(0.1);
    EXPECT_FALSE(action->IsActive());
    EXPECT_TRUE(action->Reset(tween(0), 0, false, false));
    // The new tween hasn't had a frame yet, so the value reaches 0 only because Kill(true)
    // completes it.
    action->Kill(true);
    EXPECT_FLOAT_EQ(value, 0);
}

TEST_F(SequencerTest, KillingCompletesEachActionOnce) {
    int killed = 0;
    auto sequence = std::make_shared<Sequence>();
    for (int i = 0; i < 3; ++i) {
        auto action = std::make_shared<CallbackSequenceAction>(Note("a"), 1.0f);
        action->OnKill.Add(Engine::Action<ASequenceAction&>([&](ASequenceAction&) { ++killed; }));
        sequence->Append(action);
    }
    sequencer.Append(sequence);
    After(0.1);
    sequence->Kill(true);
    EXPECT_EQ(killed, 3);
    // Read directly, since After would play another frame. None of the delays of one second has
    // passed, so the notes come from Kill(true).
    EXPECT_EQ(received, "aaa");
    After(0.1);
    EXPECT_TRUE(sequencer.IsCompleted());
}

TEST_F(SequencerTest, CanBeDestroyedByItsOwnActions) {
    for (bool isImmediate : {false, true}) {
        auto ending = std::make_unique<Sequencer>();
        // The name is too long to be stored inside the string object itself. Reading it after the
        // reset shows whether the running callback still exists although its sequencer is gone.
        auto end = std::make_shared<CallbackSequenceAction>(Engine::Action<>([this, &ending, name = std::string(100, 'a')] {
            ending.reset();
            received = name;
        }));
        // Hands over the only reference, so the test doesn't keep the action alive.
        isImmediate ? ending->AddSingleImmediate(std::move(end)) : ending->Append(std::move(end), "track");
        application.Frame(0.1);
        ending->OnUpdate();
        EXPECT_EQ(received.size(), 100);
    }
}

TEST_F(SequencerTest, AnActionCanBeReleasedByItsOwnCallbacks) {
    // The unary plus turns the lambdas into function pointers, which gives the list a single
    // element type.
    for (auto call : {+[](ASequenceAction& action) { action.Play(); }, +[](ASequenceAction& action) { action.Complete(true); },
                      +[](ASequenceAction& action) { action.Kill(true); }}) {
        for (int kind = 0; kind < 3; ++kind) {
            ActionPtr action;
            if (kind == 0) action = std::make_shared<CallbackSequenceAction>(Note("a"));
            if (kind == 1) action = std::make_shared<FluentSequenceAction>(&Engine::DelayedCall(1, Note("a")));
            if (kind == 2) action = std::make_shared<Sequence>();
            // Whichever callback comes first drops the last reference of the test while a method
            // of the action is still running.
            for (auto* callbacks : {&action->OnPlay, &action->OnComplete, &action->OnKill}) callbacks->Add([&](ASequenceAction&) { action.reset(); });
            call(*action);
        }
    }
}

}  // namespace
}  // namespace Orvo::SequenceActions
