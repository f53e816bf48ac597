/*
 * Makes a variable that follows the language; the listener captures a plain pointer, since a
 * shared one would keep the variable alive.
 */
#include "framework/core/localization/TranslatedVariable.h"

#include "framework/core/localization/Locale.h"

namespace Orvo::Localization {

std::shared_ptr<LocalVariable> TranslatedVariable(const EngineLocalizedString& word) {
    auto variable = std::make_shared<LocalVariable>(word.ToString());
    Locale::Changed().AddListener({variable.get(), [shown = variable.get(), word] { shown->Set(word.ToString()); }});
    return variable;
}

}  // namespace Orvo::Localization
