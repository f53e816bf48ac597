#include "engine/input/RepeatedTaps.h"
#include "engine/types/Type.h"

namespace Orvo::CustomUI {

// Makes the button on its object, or on the nearest parent with one, ignore a tap that quickly follows another one at the same place. Add it to the
// answers of a question, so that a double tap doesn't open and answer the question. Buttons with a price don't need it.
class IgnoreRepeatedTaps : public Engine::Component, public Engine::IRepeatedTapFilter {
public:
    static void Describe(Engine::TypeBuilder<IgnoreRepeatedTaps>& type) { type.Field<&IgnoreRepeatedTaps::_pause>(); }
    Engine::TapPause PauseAfterTap() const override { return _pause; }

private:
    Engine::TapPause _pause = Engine::TapPause::Long;  // Short lets the player tap the same button again after 0.3 seconds
};
static const Engine::Described<IgnoreRepeatedTaps> described;

}  // namespace Orvo::CustomUI
