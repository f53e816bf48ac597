/*
 * Connects button clicks to the sound effect player. The base class finds the button, listens to
 * it while enabled and passes a click to PlayClickSound, where each subclass chooses the sound: a
 * definition, a name or a fixed name. A state preset can swap the definition.
 */
#include "engine/callbacks/Subscriptions.h"
#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AStateValuePreset.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/core/sound/SoundEffectPlayer.h"

namespace Orvo::Audio {

// Plays a sound when the button on the same object is clicked.
class ASoundOnButtonClick : public Engine::Component {
protected:
    // OnEnable subscribes to this button, so it must be found before.
    void OnCreate() override { _button = GetComponent<Engine::Button>(); }
    void OnEnable() override {
        if (_button) _subscriptions.Listen(_button->Clicked, {this, &ASoundOnButtonClick::OnClicked});
    }
    // Pairs with OnEnable, so that a component enabled again doesn't play its sound twice per
    // click.
    void OnDisable() override { _subscriptions.End(); }
    virtual void PlayClickSound(SoundEffectPlayer& player) = 0;

private:
    void OnClicked() {
        // Without a current player, the click makes no sound.
        if (SoundEffectPlayer* player = SoundEffectPlayer::Current()) PlayClickSound(*player);
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Subscriptions _subscriptions;
};

// Plays a sound given as a definition. The reference is read at each click, so SetSoundEffect
// counts from the next one.
class SoundOnButtonClick : public ASoundOnButtonClick {
public:
    static void Describe(Engine::TypeBuilder<SoundOnButtonClick>& type) { type.Field<&SoundOnButtonClick::_soundEffect>().Needed(); }

    SoundEffectDefinition* SoundEffect() const { return _soundEffect.Get(); }
    void SetSoundEffect(SoundEffectDefinition* effect) { _soundEffect = effect; }

protected:
    void PlayClickSound(SoundEffectPlayer& player) override { player.PlaySound(_soundEffect.Get()); }

private:
    Engine::Ref<SoundEffectDefinition> _soundEffect;
};

// Plays a sound given by its name, so it holds no reference to a definition.
class SoundOnButtonClickByName : public ASoundOnButtonClick {
public:
    static void Describe(Engine::TypeBuilder<SoundOnButtonClickByName>& type) {
        type.Field<&SoundOnButtonClickByName::_soundName>().Needed().Names("sound");
    }

protected:
    void PlayClickSound(SoundEffectPlayer& player) override { player.PlaySound(_soundName); }

private:
    std::string _soundName;
};

// Plays the default click sound.
class UIClickButtonSound : public ASoundOnButtonClick {
public:
    static constexpr std::string_view CLICK_SOUND = "UI_Click";

protected:
    void PlayClickSound(SoundEffectPlayer& player) override { player.PlaySound(CLICK_SOUND); }
};

// Sets which sound a button plays, as part of a state preset.
class SoundOnButtonClickSoundEffectPreset : public StateControls::AStateValuePreset<SoundOnButtonClick, Engine::Ref<SoundEffectDefinition>> {
    // Replaces only the reference in the target and doesn't play anything.
    void ApplyTo(SoundOnButtonClick& target) override { target.SetSoundEffect(PresetState.Get()); }
};

static const Engine::Described<UIClickButtonSound, SoundOnButtonClickSoundEffectPreset> described;
static const Engine::NeedsComponent<ASoundOnButtonClick, Engine::Button> clickNeedsButton;

}  // namespace Orvo::Audio
