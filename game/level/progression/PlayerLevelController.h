#pragma once
#include "engine/objects/Component.h"
namespace Entities::Level { class RunInstance; class PlayerLevelController : public Engine::Component { public: void Initialize(RunInstance&) {} void Terminate() {} }; }
