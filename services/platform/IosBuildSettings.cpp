#include "engine/objects/DataSheet.h"
#include "engine/types/Type.h"

// What those who build for iPhones set in content/data/ios. Their build reads it, the game never does.
namespace Orvo::Utils::iOS {
namespace {

// With what the game is started from Xcode.
class XCodeCMDLineArgumentsSetting : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<XCodeCMDLineArgumentsSetting>& type) {
        type.Field<&XCodeCMDLineArgumentsSetting::_commandLineArguments>();
    }

private:
    struct CommandLineArgument {
        static void Describe(Engine::TypeBuilder<CommandLineArgument>& type) {
            type.Fields<&CommandLineArgument::Argument, &CommandLineArgument::WithDefine, &CommandLineArgument::NegateDefine>();
        }
        std::string Argument;
        std::string WithDefine;     // only in builds with this switch, or
        bool NegateDefine = false;  // without it
    };
    std::vector<CommandLineArgument> _commandLineArguments;
};

class IOSDisableBitcodeSetting : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<IOSDisableBitcodeSetting>& type) {
        type.Field<&IOSDisableBitcodeSetting::_disableBitcode>();
    }

private:
    bool _disableBitcode = true;
};

// Builds that send no crash reports need no token for it.
class CloudDiagnosticsUseFakeTokenSetting : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<CloudDiagnosticsUseFakeTokenSetting>& type) {
        type.Field<&CloudDiagnosticsUseFakeTokenSetting::_enabled>();
    }

private:
    bool _enabled = true;
};

const Engine::Described<XCodeCMDLineArgumentsSetting> launchArguments;
const Engine::Described<IOSDisableBitcodeSetting> bitcode;
const Engine::Described<CloudDiagnosticsUseFakeTokenSetting> diagnosticsToken;

}  // namespace
}  // namespace Orvo::Utils::iOS
