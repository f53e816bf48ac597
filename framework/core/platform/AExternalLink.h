#pragma once

#include "framework/core/definitions/AUniqueDefinition.h"

namespace Orvo::Utils {

// A place outside the game that designers give a name: a page, or another app.
class AExternalLink : public Data::AUniqueDefinition {
public:
    virtual Engine::Task<> Open() = 0;
};

// Goes to an app, or to a page where that app isn't installed.
class AAppExternalLink : public AExternalLink {
public:
    virtual std::string AppLink() const = 0;
    virtual std::string WebAddress() const = 0;
    Engine::Task<> Open() override;
};

}  // namespace Orvo::Utils
