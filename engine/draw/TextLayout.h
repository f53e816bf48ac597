#pragma once

namespace Engine {

class TextLayout {};

}  // namespace Engine
