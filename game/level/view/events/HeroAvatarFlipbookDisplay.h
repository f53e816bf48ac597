#pragma once

#include "engine/ui/RawImage.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/view/events/AvatarClipSet.h"

namespace Entities::Level {

// The hero's face beside the battle. Shows moods, the transitions between them, and short reactions.
class HeroAvatarFlipbookDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<HeroAvatarFlipbookDisplay>& type);

    void SetMood(AvatarMood mood);
    // Plays a reaction of the face. Returns false if it isn't shown, for example because a more important one is playing.
    bool PlayReaction(AvatarReaction trigger);

protected:
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    enum class PlaybackKind { Loop = 0, Transition = 1, Reaction = 2 };
    struct HeroClipSet {
        static void Describe(Engine::TypeBuilder<HeroClipSet>& type);
        Engine::Ref<Engine::DataSheet> Hero;
        Engine::Ref<AvatarClipSet> ClipSet;
    };

    void RefreshClipSet();
    AvatarClipSet* FindClipSet() const;
    void OnManagerReady(GameplayEventsManager& manager);
    void StepTowardsTarget();
    void Play(const AFlipbook& book, PlaybackKind kind);
    void Stop();
    void Advance();
    void Finish();
    void ShowFlipbook(bool visible);
    float DrawIdleTime() const;

    Engine::Ref<Engine::RawImage> _flipbook;
    Engine::Ref<Engine::Graphic> _staticPortrait;  // shown while no animation plays
    Engine::Ref<AvatarClipSet> _fallbackClipSet;   // the animations of heroes that have no clip set of their own
    std::vector<HeroClipSet> _heroClipSets;
    bool _ignoreTimeScale = true;
    Engine::Vector2 _idleInterval{8, 15};

    Engine::Ref<AvatarClipSet> _clipSet;
    const AFlipbook* _playing = nullptr;  // the current animation, which is owned by _clipSet; null if no animation plays
    PlaybackKind _kind = PlaybackKind::Loop;
    const ReactionClip* _reaction = nullptr;
    std::array<double, 6> _readyTimes{};  // earliest time of the next reaction, by type
    AvatarMood _currentMood = AvatarMood::Enjoying;
    AvatarMood _targetMood = AvatarMood::Enjoying;
    AvatarMood _nextMood = AvatarMood::Enjoying;  // the mood after the current transition
    bool _isMoodSet = false;
    float _frameTimer = 0;
    int _step = -1;
    float _idleTime = 0;
};

}  // namespace Entities::Level
