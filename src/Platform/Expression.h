#pragma once

#include <QRegularExpression>

#include <atomic>

/// A regular expression of the program's rules:
///
///     static const Expression listMarker(uR"(^\d+[.)]\s+)");
///     line.remove(listMarker);
///     const auto match = listMarker->match(line);
///
/// "\w", "\s", "\d" and "\b" know every script, and every kind of line break ends a line. Options stand in the
/// pattern: "(?i)". It is compiled once, at its first use on whatever thread, and never destroyed, since
/// background work may still match while the process ends. So it must be static.
///
/// In long texts, repeat characters ("[ab]*") and not groups ("(?:a|b)*"): those find nothing beyond some 20,000
/// rounds.
class Expression
{
public:
    consteval explicit Expression(const char16_t *pattern) : m_pattern(pattern) {}
    Expression(const Expression &) = delete;
    Expression &operator=(const Expression &) = delete;

    /// For a pattern that is put together at run time. Text from outside wants `QRegularExpression::escape`.
    static QRegularExpression compile(const QString &pattern);

    operator const QRegularExpression &() const;
    const QRegularExpression *operator->() const { return &static_cast<const QRegularExpression &>(*this); }

private:
    const char16_t *m_pattern;
    mutable std::atomic<const QRegularExpression *> m_compiled = nullptr;
};
