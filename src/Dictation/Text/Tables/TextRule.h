#pragma once

#include "Platform/Expression.h"

#include <span>
#include <utility>

/// Replaces every match; "\1" is what the first group has found. Like its expression, it must be static.
struct TextRule
{
    Expression pattern;
    QStringView replacement;

    QString applied(QString text) const { return text.replace(pattern, replacement.toString()); }

    /// Again on its own result, until nothing changes.
    QString repeated(QString text, int mostRounds) const
    {
        for (int round = 0; round < mostRounds; ++round) {
            const QString before = std::exchange(text, applied(text));
            if (text == before)
                break;
        }
        return text;
    }

    /// Each on the result of the one before.
    static QString applyAll(std::span<const TextRule> rules, QString text)
    {
        for (const TextRule &rule : rules)
            text = rule.applied(std::move(text));
        return text;
    }
};
