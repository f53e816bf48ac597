#include "engine/input/RepeatedTaps.h"
#include "engine/types/Type.h"

namespace Orvo::CustomUI {

// Makes the button on its object ignore a tap that quickly follows another one at the same place. Add it to the answers of a question, so that a double
// tap doesn't open and answer the question. Buttons with a price don't need it.
class IgnoreRepeatedTaps : public Engine::Component, public Engine::IRepeatedTapFilter {
public:
    Engine::TapPause PauseAfterTap() const override { return Engine::TapPause::Long; }
};
static const Engine::Described<IgnoreRepeatedTaps> described;

}  // namespace Orvo::CustomUI
