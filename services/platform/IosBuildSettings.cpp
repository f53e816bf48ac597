#include "engine/objects/DataSheet.h"
#include "engine/types/Type.h"

// Build settings for iPhones, from content/data/ios. Only the build reads them, never the game.
namespace Orvo::Utils::iOS {
namespace {

// The command line arguments for a start from Xcode.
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
        std::string WithDefine;     // if set, the argument is only used by builds with this define
        bool NegateDefine = false;  // the argument is only used by builds without that define
    };
    std::vector<CommandLineArgument> _commandLineArguments;
};

class IOSDisableBitcodeSetting : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<IOSDisableBitcodeSetting>& type) { type.Field<&IOSDisableBitcodeSetting::_disableBitcode>(); }

private:
    bool _disableBitcode = true;
};

// Lets builds that send no crash reports work without a token.
class CloudDiagnosticsUseFakeTokenSetting : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<CloudDiagnosticsUseFakeTokenSetting>& type) {
        type.Field<&CloudDiagnosticsUseFakeTokenSetting::_enabled>();
    }

private:
    bool _enabled = true;
};

}  // namespace
}  // namespace Orvo::Utils::iOS
