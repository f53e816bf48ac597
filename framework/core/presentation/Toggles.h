#pragma once

#include "engine/math/Color.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

namespace Orvo::StateControls {

// Activates one list of objects when it is on, and another when it is off.
class ToggleStageObject : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleStageObject>& type);
    void UpdateState(bool immediate) override;

    std::vector<Engine::Ref<Engine::StageObject>> OnObjects;
    std::vector<Engine::Ref<Engine::StageObject>> OffObjects;
};

// Enables one list of graphics when it is on, and another when it is off. The objects stay active.
class ToggleGraphic : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleGraphic>& type);
    void UpdateState(bool immediate) override;

    std::vector<Engine::Ref<Engine::Graphic>> OnGraphics;
    std::vector<Engine::Ref<Engine::Graphic>> OffGraphics;
};

class ToggleSprite : public AToggleableBehaviour {
public:
    struct Item {
        Engine::Ref<Engine::Image> image;
        Engine::Ref<Engine::Sprite> on;
        Engine::Ref<Engine::Sprite> off;

        static void Describe(Engine::TypeBuilder<Item>& type);
    };
    static void Describe(Engine::TypeBuilder<ToggleSprite>& type);
    void UpdateState(bool immediate) override;

    std::vector<Item> Items;
};

class ToggleColor : public AToggleableBehaviour {
public:
    struct Item {
        Engine::Ref<Engine::Graphic> graphic;
        Engine::Color on;
        Engine::Color off;

        static void Describe(Engine::TypeBuilder<Item>& type);
    };
    static void Describe(Engine::TypeBuilder<ToggleColor>& type);
    void UpdateState(bool immediate) override;

    std::vector<Item> Items;
    float FadeDuration = 0;
};

// Fades a CanvasGroup in and out. While it is faded out, it can't be touched.
class ToggleCanvasGroup : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleCanvasGroup>& type);
    void UpdateState(bool immediate) override;

    Engine::Ref<Engine::CanvasGroup> Group;
    float FadeDuration = 0.2f;
};

// Plays one animation when it is switched on, and another when it is switched off.
class TweenToggleState : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TweenToggleState>& type);
    void UpdateState(bool immediate) override;
    bool IsAnimating() const { return OnAnimation.IsPlaying() || OffAnimation.IsPlaying(); }

    Tweening::TweenAnimationField OnAnimation;
    Tweening::TweenAnimationField OffAnimation;

private:
    std::optional<bool> _shown;
};

// Controls toggles by combining the requests of several sources. Only the last request of each source counts.
class CombinedToggleReceiver : public Engine::Component {
public:
    enum class Mode { Any = 0, All = 1 };  // Any: on if one source requests it; All: on if all sources do

    static void Describe(Engine::TypeBuilder<CombinedToggleReceiver>& type);

    void AddRequest(const Engine::Tracked* source, bool desiredState, bool immediateUpdate = false);
    bool State() const;

    std::vector<Engine::Ref<AToggleableBehaviour>> Targets;
    Mode Combine = Mode::Any;
    bool DefaultState = false;  // the state while there are no requests

private:
    struct Request {
        Engine::ObjectId source;
        bool desiredState;
    };
    std::vector<Request> _requests;
};

}  // namespace Orvo::StateControls
