#pragma once

#include <vector>

#include "workshop/Mistakes.h"

namespace App {

// Texts in which a file names something else, which nobody follows before a player does.
class LinkCheck {
public:
    explicit LinkCheck(const CheckedContent& content);

    void FindDeadLinks(const Engine::Json& data, const std::string& path, TellMistake tell) const;
    using TellOfName = Engine::FunctionRef<void(const std::string& name, std::string_view what, std::string_view path)>;
    void FindDeadNames(const Engine::Json& data, const std::string& path, TellOfName tell) const;

private:
    void FindDeadPlace(std::string_view key, const std::string& value, const std::string& path, TellMistake tell) const;
    bool Exists(const std::string& name) const;

    const CheckedContent& _content;
    std::vector<std::string> _words, _windows;                // to which expressions may lead
    std::map<std::string, std::vector<std::string>> _places;  // to which links may, by the name of their part
};

}  // namespace App
