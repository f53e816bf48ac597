#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::DeepLinking {

// Makes the game ready for a link, which may come while it loads, in a battle or before an open window.
class AAppStatePreparer {
public:
    virtual ~AAppStatePreparer() = default;
    // False when the link can't be followed now. It ends there.
    virtual Engine::Task<bool> TryPrepareState() = 0;
};

// One after the other, until one refuses.
class AppStatePrepareSetup : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AppStatePrepareSetup>& type);
    Engine::Task<bool> TryPrepareState();

private:
    std::vector<std::shared_ptr<AAppStatePreparer>> _preparers;
};

// Waits until the first view is open.
class AppLoadedPreparer : public AAppStatePreparer {
public:
    static void Describe(Engine::TypeBuilder<AppLoadedPreparer>& type);
    Engine::Task<bool> TryPrepareState() override;

private:
    bool _requireLoading = false;  // only links with which the game was started
};

class CloseAllWindowsPreparer : public AAppStatePreparer {
public:
    static void Describe(Engine::TypeBuilder<CloseAllWindowsPreparer>& type);
    Engine::Task<bool> TryPrepareState() override;

private:
    bool _immediately = false;
    bool _waitForCloseAnimation = false;
};

}  // namespace Orvo::DeepLinking
