#pragma once

#include "engine/draw/Texture.h"
#include "engine/math/Rect.h"
#include "game/level/view/events/GameplayEventsManager.h"

namespace Entities::Level {

using AvatarMood = GameplayEventsManager::AvatarMoodPresets;
using AvatarReaction = GameplayEventsManager::AvatarReactions;

// Pictures side by side on one sheet, the first in its upper left corner.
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

    // The picture of a step, counted from the start.
    int GetFrameIndex(int step) const;
    bool IsFinished(int step) const { return !Loops() && step >= FrameCount() - 1; }
    // A little smaller than the picture, so that its neighbours don't show.
    Engine::Rect GetFrameRect(int frameIndex) const;

private:
    Engine::Ref<Engine::Texture> _spriteSheet;
    int _columns = 8;
    int _rows = 4;
    int _frameCount = 0;  // all
    float _frameRate = 8;
    bool _pingPong = false;  // loops go there and back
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
    bool AnyMood = true;  // else only in this one
    AvatarMood ForMood = AvatarMood::Enjoying;
    float Chance = 1;
    float Cooldown = 0;
    int Priority = 0;  // over another reaction that is shown
};

// All that one hero's face can do.
class AvatarClipSet : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<AvatarClipSet>& type);

    const MoodClip* TryGetClip(AvatarMood mood) const;
    // From one mood to the next. Without one, the face changes at once.
    const TransitionClip* TryGetTransition(AvatarMood from, AvatarMood to) const;
    // One of those for this mood, by chance, else one of those for any.
    const ReactionClip* TryGetReaction(AvatarReaction trigger, AvatarMood mood) const;

private:
    std::vector<MoodClip> _clips;
    std::vector<TransitionClip> _transitions;
    std::vector<ReactionClip> _reactions;
};

}  // namespace Entities::Level
