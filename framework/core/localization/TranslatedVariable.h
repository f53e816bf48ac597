#pragma once

#include "framework/core/localization/LocalizedString.h"

namespace Orvo::Localization {

// Returns a variable with a localized word, which is updated when the language changes.
std::shared_ptr<LocalVariable> TranslatedVariable(const EngineLocalizedString& word);

}  // namespace Orvo::Localization
