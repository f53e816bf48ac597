#pragma once

#include <vector>

#include "app/Mistakes.h"

namespace App {

// Texts in which a file names something else, which nobody follows before a player does.
class LinkCheck {
public:
    explicit LinkCheck(const CheckedContent& content);

    void FindDeadLinks(const Engine::Json& data, const std::string& path, TellMistake tell) const;
    using TellOfName = Engine::FunctionRef<void(const std::string& name, std::string_view what, std::string_view path)>;
    void FindDeadNames(const Engine::Json& data, const std::string& path, TellOfName tell) const;

private:
    bool Exists(const std::string& name) const;

    const CheckedContent& _content;
    std::vector<std::string> _words, _windows;  // to which links may lead
};

}  // namespace App
