/*
 * Reacts to clicks on a button with a sound. ASoundOnButtonClick holds the button and the
 * subscriptions and leaves the choice of sound to PlayClickSound. Its subclasses differ in where
 * that choice is kept: in a reference to a definition, in a name stored as text or in a constant.
 * The preset at the end changes the referenced definition through SetSoundEffect.
 */
#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "engine/objects/Component.h"
#include "framework/core/presentation/AStateValuePreset.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Orvo::Audio {

class SoundEffectPlayer;

// Plays a sound when the button on the same object is clicked.
class ASoundOnButtonClick : public Engine::Component {
protected:
    void OnCreate() override;
    void OnEnable() override;
    // Without this, a disabled component could still react to clicks.
    void OnDisable() override { _subscriptions.End(); }
    // Takes a reference, so an override needn't check for null; the caller must have a player.
    virtual void PlayClickSound(SoundEffectPlayer& player) = 0;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    Engine::Subscriptions _subscriptions;
};

class SoundOnButtonClick : public ASoundOnButtonClick {
public:
    static void Describe(Engine::TypeBuilder<SoundOnButtonClick>& type);

    SoundEffectDefinition* SoundEffect() const { return _soundEffect.Get(); }
    void SetSoundEffect(SoundEffectDefinition* effect) { _soundEffect = effect; }

protected:
    void PlayClickSound(SoundEffectPlayer& player) override;

private:
    Engine::Ref<SoundEffectDefinition> _soundEffect;
};

class SoundOnButtonClickByName : public ASoundOnButtonClick {
public:
    static void Describe(Engine::TypeBuilder<SoundOnButtonClickByName>& type);

protected:
    void PlayClickSound(SoundEffectPlayer& player) override;

private:
    std::string _soundName;
};

// Plays the default click sound.
class UIClickButtonSound : public ASoundOnButtonClick {
public:
    static constexpr std::string_view CLICK_SOUND = "UI_Click";

protected:
    void PlayClickSound(SoundEffectPlayer& player) override;
};

// Sets which sound a button plays, as part of a state preset.
class SoundOnButtonClickSoundEffectPreset : public StateControls::AStateValuePreset<SoundOnButtonClick, Engine::Ref<SoundEffectDefinition>> {
    // Works through SetSoundEffect, which the two sibling classes don't have.
    void ApplyTo(SoundOnButtonClick& target) override { target.SetSoundEffect(PresetState.Get()); }
};

}  // namespace Orvo::Audio
