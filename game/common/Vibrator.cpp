/*
 * Turns lengths, effects and custom patterns into the duration and amplitude lists that the
 * platform takes. The overloads for lengths and effects end in the one for patterns, which checks
 * the player's setting and corrects the amplitudes. Cancel skips that check. Two components build
 * on this: one vibrates when its button is clicked, the other changes the setting.
 */
#include "game/common/Vibrator.h"

#include <charconv>

#include "engine/objects/Component.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "game/common/Game.h"

namespace Entities::Global {

// The order matters: Instance is only used once there is one, and the setting is only read if that
// instance is a Game.
static bool IsWanted() { return Game::HasInstance() && Engine::As<Game>(Orvo::Core::AGame::Instance()) && Game::VibrationsEnabled(); }

void Vibrator::Vibrate(VibrationLength length, VibrationIntensity intensity, bool force) {
    std::vector<int> amplitudes;
    // One amplitude each for the pause and the vibration, because lists of different sizes are
    // dropped. Short and Weak give {0, 100} and {100, 100}.
    if (intensity != VibrationIntensity::Default) amplitudes.assign(2, static_cast<int>(intensity));
    Vibrate({0, static_cast<int>(length)}, std::move(amplitudes), force);
}

void Vibrator::Vibrate(std::vector<int> pattern, std::vector<int> amplitudes, bool force) {
    if (!force && !IsWanted()) return;
    if (amplitudes.size() != pattern.size()) amplitudes.clear();
    // Amplitudes of pauses are raised too: {0, 300} becomes {1, 255}.
    for (int& amplitude : amplitudes) amplitude = std::clamp(amplitude, 1, 255);
    Orvo::Utils::IPlatform::Current().Vibrate(pattern, amplitudes);
}

void Vibrator::Vibrate(VibrationEffect effect) {
    switch (effect) {
        case VibrationEffect::Click: return Vibrate({0, 20});
        case VibrationEffect::DoubleClick: return Vibrate({0, 20, 100, 20});
        case VibrationEffect::HeavyClick: return Vibrate({0, 30}, {255, 255});
        case VibrationEffect::Tick: return Vibrate({0, 10}, {100, 100});
    }
}

void Vibrator::Cancel() { Orvo::Utils::IPlatform::Current().Vibrate({}, {}); }

std::vector<int> Vibrator::ParsePattern(std::string_view text) {
    std::vector<int> pattern;
    while (!text.empty()) {
        std::string_view entry = text.substr(0, text.find(','));
        // The last entry has no comma after it, so removing one more character must stop at the
        // end of the text. A trailing comma adds no entry.
        text.remove_prefix(std::min(entry.size() + 1, text.size()));
        entry.remove_prefix(std::min(entry.find_first_not_of(" \t"), entry.size()));
        entry = entry.substr(0, entry.find_last_not_of(" \t") + 1);
        int milliseconds = 0;
        auto [end, error] = std::from_chars(entry.data(), entry.data() + entry.size(), milliseconds);
        // Bad entries such as "12ms", "-5" or a blank become 0 instead of being left out, so that
        // later entries keep their role as pause or vibration.
        pattern.push_back(error == std::errc() && end == entry.data() + entry.size() ? std::max(milliseconds, 0) : 0);
    }
    return pattern;
}

class VibrateOnButtonClicked : public Engine::Component {
protected:
    void OnCreate() override {
        if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, [] { Vibrator::VibratePop(); }});
    }
};

// Lets the player switch vibration on and off. The device vibrates when it is switched on.
class VibrationsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VibrationsController>& type) {
        type.Fields<&VibrationsController::_button, &VibrationsController::_vibrationsToggle>();
    }

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &VibrationsController::OnClicked});
    }
    // Reads the setting each time, because it may have changed while this component was disabled.
    void OnEnable() override {
        if (_vibrationsToggle) _vibrationsToggle->SetState(Game::VibrationsEnabled(), true);
    }

private:
    void OnClicked() {
        bool enabled = !Game::VibrationsEnabled();
        Game::SetVibrationsEnabled(enabled);
        if (_vibrationsToggle) _vibrationsToggle->SetState(enabled);
        if (enabled) Vibrator::Vibrate(VibrationLength::Long, VibrationIntensity::Medium, true);
    }
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _vibrationsToggle;
};

static const Engine::Described<VibrateOnButtonClicked> described;

}  // namespace Entities::Global
