#pragma once

#include "engine/Fwd.h"
