#pragma once

#include "framework/core/localization/LocalizedString.h"

namespace Orvo::Localization {

// A localised word for a place in a localised text, which follows the language together with it.
std::shared_ptr<LocalVariable> TranslatedVariable(const EngineLocalizedString& word);

}  // namespace Orvo::Localization
