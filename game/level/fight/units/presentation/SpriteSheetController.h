#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/core/presentation/tweens/ATweenObjectAction.h"

namespace Entities::Level {

// Animates a renderer with a sprite sheet, whose material must have the shader "Sheet". The shader itself advances loops by the time, a speed
// and a phase, so that values are only set when something changes. Clips that play once are advanced by tweens.
class SpriteSheetController : public Engine::Component {
public:
    struct Sheet {
        static void Describe(Engine::TypeBuilder<Sheet>& type);
        int FrameCount() const { return std::max(static_cast<int>(std::floor(Columns)) * static_cast<int>(std::floor(Rows)), 0); }
        Engine::Ref<Engine::Texture> Texture;
        float Columns = 1;
        float Rows = 1;
    };
    struct Clip {
        static void Describe(Engine::TypeBuilder<Clip>& type);
        bool HasSheet() const { return static_cast<bool>(Sheet.Texture); }
        SpriteSheetController::Sheet Sheet;
        float FramesPerSecond = 10;
        Engine::Vector3 Scale{1, 1, 1};
        Engine::Vector3 Position{0, 0, 0};
    };
    // A range of frames with its own key, such as the strike after a wind-up.
    struct ClipPart {
        static void Describe(Engine::TypeBuilder<ClipPart>& type);
        std::string Key;
        int FirstFrame = 0;
        int LastFrame = 0;
        bool Reverse = false;
    };
    struct KeyedClip {
        static void Describe(Engine::TypeBuilder<KeyedClip>& type);
        std::string Key;
        SpriteSheetController::Clip Clip;
        bool Reverse = false;
        bool Split = false;  // if true, only the parts of the clip can be played by their keys, not the whole clip
        std::vector<ClipPart> Parts;
    };
    struct ClipFrames {
        const KeyedClip* Clip = nullptr;  // null if there is no clip with the key
        int First = 0;
        int Last = 0;
        float DurationScale() const;  // returns the number of frames as a fraction of the whole sheet, to calculate the duration
    };
    enum class Locomotion { Idle = 0, Forward = 1, Left = 2, Right = 3 };

    static void Describe(Engine::TypeBuilder<SpriteSheetController>& type);

    void ResetToDefault();
    // Chooses the animation for this velocity. Must be called in every physics step.
    void UpdateLocomotion(const Engine::Vector3& velocity, float speedScale, float deltaTime);
    void SetLocomotion(Locomotion desired, bool respectHoldTime);
    void SetIdle();

    void PlayClip(std::string_view key);
    void ReturnToLoop();
    void SetFrameIndex(int index);
    ClipFrames FindClip(std::string_view key) const;

    void SetWalkOverride(std::string_view key);
    void ClearWalkOverride() { SetWalkOverrideClip(nullptr); }

private:
    void SetWalkOverrideClip(const Clip* clip);
    void SetSpeedScale(float scale);
    const Clip& LocomotionClip() const;
    void RefreshLocomotionClip();
    void FindPhase();
    void Apply();
    const KeyedClip* FindOrWarn(std::string_view key, ClipFrames& frames) const;

    Engine::Ref<Engine::Renderer> _renderer;
    Clip _idle;
    bool _pinIdleStartFrame = false;
    int _idleStartFrame = 0;
    Clip _walk;
    bool _directional = false;
    Clip _walkLeft;
    Clip _walkRight;
    std::vector<KeyedClip> _clips;
    float _moveSpeedThreshold = 0.05f;
    float _sideSpeedThreshold = 0.15f;
    float _minHoldTime = 0.2f;
    Engine::Vector2 _speedScaleRange{0.3f, 1.5f};

    Locomotion _locomotion = Locomotion::Idle;
    const Clip* _baseClip = nullptr;
    const Clip* _activeClip = nullptr;
    const Clip* _walkOverride = nullptr;
    bool _isOneShot = false;
    float _remainingHoldTime = 0;
    float _randomPhase = 0;
    float _phase = 0;
    float _speedScale = 1;
    int _frameIndex = 0;
};

// Starts all sprite sheets below this object with a random frame, so that several copies don't look the same.
class SpriteSheetAnimationOffset : public Engine::Component {
public:
    void RandomizePhase();

protected:
    void OnEnable() override { RandomizePhase(); }
};

// A step of a tween animation that plays a clip.
class SpriteSheetClipTweenAction : public Orvo::Tweening::ATweenObjectAction<SpriteSheetController> {
public:
    static void Describe(Engine::TypeBuilder<SpriteSheetClipTweenAction>& type);
    std::string ClipKey;
    bool ReturnToLoopOnComplete = true;

protected:
    Engine::Tween& GetTween(SpriteSheetController& target) const override;
};

}  // namespace Entities::Level
