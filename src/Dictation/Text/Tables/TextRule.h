#pragma once

#include "Platform/Expression.h"

#include <span>

/// Replaces every match; "\1" is what the first group has found. Like its expression, it must be static.
struct TextRule
{
    Expression pattern;
    QStringView replacement;

    QString applied(QString text) const { return text.replace(pattern, replacement.toString()); }

    /// Each on the result of the one before.
    static QString applyAll(std::span<const TextRule> rules, QString text)
    {
        for (const TextRule &rule : rules)
            text = rule.applied(std::move(text));
        return text;
    }
};
