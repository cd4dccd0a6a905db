/*
 * Finds the name that a prompt gives to its reader.
 */
#include "Sessions/SessionHostAppPolicy.h"

#include "Platform/Expression.h"

std::optional<QString> SessionHostAppPolicy::teammateNameFromPrompt(const QString &prompt)
{
    // Two to sixteen letters, anywhere in the prompt.
    static const Expression address(uR"(You are ([A-Z][a-z]{1,15})(?:[,\s.]|$))");
    const auto match = address->match(prompt);
    return match.hasMatch() ? std::optional(match.captured(1)) : std::nullopt;
}
