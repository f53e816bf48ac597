#pragma once

#include "engine/objects/Ref.h"
#include "framework/core/Fwd.h"

namespace Entities::Global {

enum class VibrationLength { ExtraShort = 50, Short = 100, Medium = 250, Long = 500, ExtraLong = 1000 };  // milliseconds
enum class VibrationIntensity { Default = 0, Min = 1, VeryWeak = 50, Weak = 100, Medium = 150, Strong = 200, Max = 255 };

enum class VibrationEffect { Click = 0, DoubleClick = 1, HeavyClick = 2, Tick = 3 };

// Makes the device vibrate, if it can and the player hasn't switched vibration off.
namespace Vibrator {

void Vibrate(VibrationEffect effect);
void Cancel();

// Makes the device vibrate once. If force is true, ignores the player's setting.
void Vibrate(VibrationLength length, VibrationIntensity intensity = VibrationIntensity::Default, bool force = false);
// pattern contains durations in milliseconds: a pause, a vibration, a pause and so on. amplitudes (1 to 255) are ignored unless there is one for
// each duration.
void Vibrate(std::vector<int> pattern, std::vector<int> amplitudes = {}, bool force = false);
// Parses a pattern such as "0, 50, 100". Negative and invalid numbers become 0.
std::vector<int> ParsePattern(std::string_view text);

inline void VibratePop() { Vibrate(VibrationLength::ExtraShort); }
inline void VibratePeek() { Vibrate(VibrationLength::Short); }
inline void VibrateNope() { Vibrate({0, 50, 50, 50}); }

}  // namespace Vibrator

}  // namespace Entities::Global
