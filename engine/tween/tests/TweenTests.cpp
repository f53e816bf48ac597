/*
 * Checks tweens by advancing time by hand and comparing values and callback notes with numbers
 * worked out beforehand. The fixture's helpers animate one float and collect letters in a string,
 * so the order of callbacks can be read from the text. Run updates the tweens alone, while tests
 * with stage objects mostly step a whole Application, which also handles destroyed objects, tasks
 * and the other update phases.
 */
#include "engine/Application.h"
#include "engine/objects/StageObject.h"
#include "engine/tween/Animate.h"

namespace Engine {
namespace {

class TweenTest : public testing::Test {
protected:
    // The tweens and notes of the helpers capture this fixture, so none may outlive it. Endless
    // tweens, such as a yoyo with -1 loops, would otherwise go on into the next test.
    ~TweenTest() override { Tweens::KillAll(); }
    // Linear, so that expected values follow from simple proportion: from 0, To(10, 1) is at 5
    // after half a second.
    Tween& To(float end, float duration) {
        return Animate<float>([this] { return value; }, [this](float v) { value = v; }, end, duration).SetEase(Ease::Linear);
    }
    Action<> Note(std::string what) {
        return Action<>([this, what] { notes += what; });
    }
    void Run(float seconds) { Tweens::Update(seconds, seconds); }

    float value = 0;
    std::string notes;
};

TEST_F(TweenTest, EasesStartAtZeroAndEndAtOne) {
    for (int i = 1; i <= 31; ++i) {
        EXPECT_NEAR(Evaluate(static_cast<Ease>(i), 0, 2), 0, 1e-3) << i;
        EXPECT_NEAR(Evaluate(static_cast<Ease>(i), 2, 2), 1, 1e-3) << i;
    }
    // Worked by hand: 0.5² = 0.25, 1 - 0.5² = 0.75, and 4 * 0.25³ = 0.0625.
    EXPECT_FLOAT_EQ(Evaluate(Ease::InQuad, 0.5f), 0.25f);
    EXPECT_FLOAT_EQ(Evaluate(Ease::OutQuad, 0.5f), 0.75f);
    EXPECT_FLOAT_EQ(Evaluate(Ease::InOutCubic, 0.25f), 0.0625f);
    // These two curves leave the range from 0 to 1 on the way, so a result must not be clamped.
    EXPECT_LT(Evaluate(Ease::InBack, 0.3f), 0);
    EXPECT_GT(Evaluate(Ease::OutElastic, 0.15f), 1);
}

TEST_F(TweenTest, StartsFromTheValueAfterTheDelayAndCompletesOnce) {
    Ref<Tween> tween = &To(10, 1).SetDelay(0.5f).OnComplete(Note("c")).OnKill(Note("k"));
    // Changed after the tween was created. The start is read when the delay is over, so a quarter
    // of the way gives 2 + 8 * 0.25 = 4; a start of 0 would give 2.5.
    value = 2;
    Run(0.5f);
    Run(0.25f);
    EXPECT_FLOAT_EQ(value, 4);
    // Far more time than is left: the value must stop at the end, and each callback runs once,
    // completion before kill.
    Run(10);
    EXPECT_FLOAT_EQ(value, 10);
    EXPECT_EQ(notes, "ck");
    EXPECT_FALSE(tween);
}

TEST_F(TweenTest, SequenceRunsInOrderAndCompletesItsTweensWhenKilled) {
    // Lasts three seconds: a tween, a pause of one second, the callback at second 2, and a tween
    // that starts from the 10 where the first one ended.
    auto build = [&]() -> Sequence& {
        return NewSequence()
            .Append(To(10, 1).OnComplete(Note("1")))
            .AppendInterval(1)
            .AppendCallback(Note("2"))
            .Append(To(20, 1).OnComplete(Note("3")));
    };
    build();
    Run(0.5f);
    EXPECT_FLOAT_EQ(value, 5);
    Run(1);
    EXPECT_FLOAT_EQ(value, 10);
    EXPECT_EQ(notes, "1");
    Run(1);
    EXPECT_FLOAT_EQ(value, 15);
    Run(1);
    EXPECT_EQ(notes, "123");

    notes.clear();
    value = 0;
    // No time passes here. Completing must still run the steps in order, so that the value gets to
    // 20, and then the sequence's own callbacks.
    build().OnComplete(Note("!")).OnKill(Note("k")).Kill(true);
    EXPECT_FLOAT_EQ(value, 20);
    EXPECT_EQ(notes, "123!k");
}

TEST_F(TweenTest, LoopsAndPlaysBackwards) {
    // At 1.25 s the second pass has run a quarter of the way back, 10 - 2.5 = 7.5. At 2.25 s the
    // third pass runs forwards again and is at 2.5.
    Ref<Tween> yoyo = &To(10, 1).SetLoops(-1, Loop::Yoyo);
    Run(1.25f);
    EXPECT_FLOAT_EQ(value, 7.5f);
    Run(1);
    EXPECT_FLOAT_EQ(value, 2.5f);
    // It would loop forever and write the same value as the sequence below.
    yoyo->Kill();
    value = 0;
    // Without automatic killing, the finished sequence stays alive and can be played again. At 1.5
    // s it is halfway from 10 to 30; one second backwards leads to 0.5 s, which is 5 in the first
    // tween.
    Ref<Tween> again = &NewSequence().Append(To(10, 1)).Append(To(30, 1)).SetAutoKill(false);
    Run(1.5f);
    EXPECT_FLOAT_EQ(value, 20);
    again->PlayBackwards();
    Run(1);
    EXPECT_FLOAT_EQ(value, 5);
    Run(1);
    EXPECT_FLOAT_EQ(value, 0);
    EXPECT_TRUE(again);
    again->Play();
    Run(3);
    EXPECT_FLOAT_EQ(value, 30);
    EXPECT_TRUE(again->IsComplete());
}

TEST_F(TweenTest, EndsWithItsTargetAndCanBeAwaited) {
    Application application;
    StageObject& object = StageObject::Create("object");
    Move(object.GetTransform(), {10, 0, 0}, 1);
    // The tween is a parameter and not a capture, because the lambda is a temporary: its captures
    // would be gone when the coroutine resumes.
    Task<> waiting = [](Tween& tween) -> Task<> { co_await tween.Ended(); }(PunchScale(object.GetTransform(), {1, 1, 1}, 1));
    application.Frame(0.5);
    EXPECT_GT(object.GetTransform().Position().x, 5);
    EXPECT_TRUE(Tweens::IsTweening(&object.GetTransform()));
    // The punch ends early with its object. The task that awaits it must then go on instead of
    // waiting forever.
    DestroyNow(&object);
    application.Frame(0.1);
    EXPECT_TRUE(waiting.IsDone());
}

TEST_F(TweenTest, PunchesReturnToTheOriginalPose) {
    Application application;
    Transform& transform = StageObject::Create("object").GetTransform();
    // Two punches of different length overlap on the same position, so neither may take the
    // other's offset for the original pose. The 60 frames below last 1.2 s, longer than each
    // punch.
    PunchPosition(transform, {1, 0, 0}, 0.5f);
    PunchPosition(transform, {0, 2, 0}, 0.3f);
    BlendableRotationPunch(transform, {0, 0, 30}, 0.4f);
    application.Frame(0.02);
    EXPECT_GT(transform.LocalPosition().x, 0);
    for (int i = 0; i < 60; ++i) application.Frame(0.02);
    EXPECT_NEAR(glm::length(transform.LocalPosition()), 0, 1e-4);
    // The quaternions q and -q are the same rotation, so an unrotated object may have a w of 1 or
    // -1.
    EXPECT_NEAR(std::abs(transform.LocalRotation().w), 1, 1e-4);

    // If a punch is stopped, the original scale is restored, also if the punch is nested in two sequences.
    for (int i = 0; i < 3; ++i) {
        Sequence& knocks = NewSequence();
        knocks.Append(PunchScale(transform, {1, 1, 1}, 1));
        Ref<Sequence> all = &NewSequence().Append(knocks);
        application.Frame(0.02);
        EXPECT_GT(transform.LocalScale().x, 1);
        all->Kill();
        EXPECT_NEAR(transform.LocalScale().x, 1, 1e-4);
    }
}

TEST_F(TweenTest, TypesRichTextLetterByLetter) {
    std::string text;
    // Tags don't count as letters. At 0.4 s two of the four letters are there, the opening tag is
    // complete, and the closing tag hasn't been written yet.
    TypeText([&] { return text; }, [&](const std::string& t) { text = t; }, "<b>abcd</b>", 1);
    Run(0.4f);
    EXPECT_EQ(text, "<b>ab");
    Run(1);
    EXPECT_EQ(text, "<b>abcd</b>");
}

TEST_F(TweenTest, SequenceSkipsTweensOfDestroyedObjects) {
    Application application;
    StageObject& card = StageObject::Create("card");
    Sequence& sequence = NewSequence();
    sequence.Append(Move(card.GetTransform(), {1, 0, 0}, 1)).Append(To(10, 1)).OnComplete(Note("end"));
    Run(0.5f);
    DestroyNow(&card);
    // A frame without time lets the engine notice the destroyed card, and doesn't move the
    // sequence on.
    application.Frame(0);
    Run(1);
    // The lost tween still takes up its second: at 1.5 s in total, the second tween is halfway.
    EXPECT_FLOAT_EQ(value, 5);
    Run(1);
    EXPECT_EQ(notes, "end");
}

TEST_F(TweenTest, EndsWithTheMovedObjectEvenIfItsTargetDiffers) {
    Application application;
    StageObject& window = StageObject::Create("window");
    for (bool isInSequence : {false, true}) {
        StageObject& coin = StageObject::Create("coin");
        // SetTarget replaces the transform as the target, but the tween still moves the coin and
        // so has to end with it.
        Tween* move = &Move(coin.GetTransform(), {1, 0, 0}, 1).SetTarget(&window).OnKill(Note("k"));
        if (isInSequence) move = &NewSequence().Append(*move).SetTarget(&window);
        EXPECT_TRUE(Tweens::IsTweening(&window));
        EXPECT_FALSE(Tweens::IsTweening(&coin.GetTransform()));
        application.Frame(0.1);
        DestroyNow(&coin);
        application.Frame(0.1);
        application.Frame(0.1);
    }
    EXPECT_EQ(Tweens::KillTarget(&window), 1);  // the sequence continues, though it has no tween left
    EXPECT_EQ(notes, "kk");
}

TEST_F(TweenTest, CallbacksMayKillStartAndAddTweens) {
    Tracked* const target = &To(0, 1);
    // The tween started here has the same target, but KillTarget must neither count nor complete
    // it, or "new " would be in the notes.
    To(1, 1).SetTarget(target).OnKill([&] { To(2, 1).SetTarget(target).OnComplete(Note("new ")); });
    // Kills its own tween while the callback runs, and then still uses what the callback captured.
    To(1, 1).SetTarget(target).OnComplete([&] { Tweens::KillAll(), notes += std::string(30, 'a'); });
    EXPECT_EQ(Tweens::KillTarget(target, true), 2);
    EXPECT_EQ(notes.size(), 30);

    Sequence& growing = NewSequence();
    // Each update of the first tween inserts another one while the sequence is running. They end
    // at 1.5 s, so the sequence still lasts 2 s, and the five steps of 0.5 s reach its end.
    growing.Append(To(1, 1).OnUpdate([&] { growing.Insert(0.5f, To(5, 1)); })).Append(To(3, 1).OnComplete(Note(" end")));
    for (int i = 0; i < 5; ++i) Run(0.5f);
    EXPECT_EQ(notes.substr(30), " end");
}

class Marcher : public Component {
public:
    static inline bool HasArrived = false;

protected:
    void OnEnable() override { Walk(); }

private:
    Task<> Walk() {
        co_await Move(GetTransform(), {1, 0, 0}, 1).Ended();
        HasArrived = true;
    }
};

TEST(Tweens, ResumeNoTasksWhenTheApplicationEnds) {
    {
        // The application ends after 0.1 s of a move that takes 1 s. Resuming the coroutine then
        // would run code of a destroyed component.
        Application application;
        StageObject::Create("Marcher").AddComponent<Marcher>();
        application.Frame(0.1);
    }
    EXPECT_FALSE(Marcher::HasArrived);
}

TEST_F(TweenTest, UpdatesInTheChosenFramePhase) {
    Application application;
    float late = 0, fixed = 0;
    // Ten units in ten seconds, so each value equals the seconds that its phase has seen.
    auto to = [](float& value) -> Tween& {
        return Animate<float>([&value] { return value; }, [&value](float v) { value = v; }, 10.0f, 10).SetEase(Ease::Linear);
    };
    to(late).SetUpdateTime(UpdateTime::Late);
    to(fixed).SetUpdateTime(UpdateTime::Fixed);
    // Updates the default phase only, so neither value may change.
    Run(1);
    EXPECT_EQ(late + fixed, 0);
    application.Frame(0.25);
    EXPECT_FLOAT_EQ(late, 0.25f);
    // The fixed phase advances in steps of its own, so it may differ from the frame time by a
    // fraction.
    EXPECT_NEAR(fixed, 0.25f, 0.021f);
}

}  // namespace
}  // namespace Engine
