#pragma once

#include <vector>

#include "framework/stats/control_expressions/AControlExpressionsHandler.h"
#include "workshop/Mistakes.h"

namespace App {

// Checks texts that refer to other files, such as links. Otherwise a mistake would only appear when a player follows them.
class LinkCheck {
public:
    explicit LinkCheck(const CheckedContent& content);

    void FindDeadLinks(const Engine::Json& data, const std::string& path, ReportMistake report) const;
    using ReportName = Engine::FunctionRef<void(const std::string& name, std::string_view mistake, std::string_view path)>;
    void FindDeadNames(const Engine::Json& data, const std::string& path, ReportName report) const;

private:
    void FindDeadLink(const std::string& link, const std::string& place, ReportMistake report) const;
    void FindDeadPlace(std::string_view key, const std::string& value, const std::string& path, ReportMistake report) const;
    bool Exists(const std::string& name) const;

    const CheckedContent& _content;
    std::map<std::string, const Orvo::ControlExpressions::AControlExpressionsHandler*> _handlers;  // by the first word of their expressions
    std::map<std::string, std::vector<std::string>> _places;  // the valid values of link parameters, by the name of the parameter
};

}  // namespace App
