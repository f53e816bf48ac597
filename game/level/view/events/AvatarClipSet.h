#pragma once

#include "engine/draw/Texture.h"
#include "engine/math/Rect.h"
#include "game/level/view/events/GameplayEventsManager.h"

namespace Entities::Level {

using AvatarMood = GameplayEventsManager::AvatarMoodPresets;
using AvatarReaction = GameplayEventsManager::AvatarReactions;

// A sprite sheet with the frames of an animation. The first frame is in the upper left corner.
class AFlipbook {
public:
    static void Describe(Engine::TypeBuilder<AFlipbook>& type);
    virtual ~AFlipbook() = default;

    virtual bool Loops() const = 0;
    bool IsValid() const { return static_cast<bool>(_spriteSheet); }
    Engine::Texture* SpriteSheet() const { return _spriteSheet.Get(); }
    int Columns() const { return std::max(_columns, 1); }
    int Rows() const { return std::max(_rows, 1); }
    int FrameCount() const { return _frameCount > 0 && _frameCount < Columns() * Rows() ? _frameCount : Columns() * Rows(); }
    float FrameRate() const { return std::max(_frameRate, 0.01f); }

    // Returns the index of the frame for a step, counted from the start of the animation.
    int GetFrameIndex(int step) const;
    bool IsFinished(int step) const { return !Loops() && step >= FrameCount() - 1; }
    // Returns the UV rectangle of a frame. It is half a texel smaller on each side, so that the neighbouring frames don't show.
    Engine::Rect GetFrameRect(int frameIndex) const;

private:
    Engine::Ref<Engine::Texture> _spriteSheet;
    int _columns = 8;
    int _rows = 4;
    int _frameCount = 0;  // number of frames in the sheet; 0 if every place of the sheet (columns * rows) has a frame
    float _frameRate = 8;
    bool _pingPong = false;  // plays the frames forwards and then backwards; only has an effect on moods, not on transitions and reactions
};

class MoodClip : public AFlipbook {
public:
    static void Describe(Engine::TypeBuilder<MoodClip>& type);
    bool Loops() const override { return true; }
    AvatarMood Mood = AvatarMood::Enjoying;
};

class TransitionClip : public AFlipbook {
public:
    static void Describe(Engine::TypeBuilder<TransitionClip>& type);
    bool Loops() const override { return false; }
    AvatarMood From = AvatarMood::Enjoying;
    AvatarMood To = AvatarMood::Enjoying;
};

class ReactionClip : public AFlipbook {
public:
    static void Describe(Engine::TypeBuilder<ReactionClip>& type);
    bool Loops() const override { return false; }
    AvatarReaction Trigger = AvatarReaction::BossSpawn;
    bool AnyMood = true;  // true if the reaction fits any mood; false if it is only played in the mood ForMood
    AvatarMood ForMood = AvatarMood::Enjoying;
    float Chance = 1;
    float Cooldown = 0;
    int Priority = 0;  // interrupts a reaction with a lower priority
};

// All animations of a hero's face.
class AvatarClipSet : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<AvatarClipSet>& type);

    // Starts to decode all images, so that the face can change without a delay.
    void Prepare() const;

    const MoodClip* TryGetClip(AvatarMood mood) const;
    // Returns the animation for the change from one mood to another. Returns null if there is none. The face then changes without an animation.
    const TransitionClip* TryGetTransition(AvatarMood from, AvatarMood to) const;
    // Returns a random reaction for this mood. If there is none, returns a random one for any mood, or null.
    const ReactionClip* TryGetReaction(AvatarReaction trigger, AvatarMood mood) const;

private:
    std::vector<MoodClip> _clips;
    std::vector<TransitionClip> _transitions;
    std::vector<ReactionClip> _reactions;
};

}  // namespace Entities::Level
