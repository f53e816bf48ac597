#pragma once

#include "framework/core/definitions/AUniqueDefinition.h"

namespace Orvo::Utils {

// A target outside the game that designers define: a web page or another app.
class AExternalLink : public Data::AUniqueDefinition {
public:
    virtual Engine::Task<> Open() = 0;
};

// Opens an app, or a web page if the app isn't installed.
class AAppExternalLink : public AExternalLink {
public:
    virtual std::string AppLink() const = 0;
    virtual std::string WebAddress() const = 0;
    Engine::Task<> Open() override;
};

}  // namespace Orvo::Utils
