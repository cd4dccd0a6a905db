#pragma once

#include <QString>

#include <functional>
#include <memory>

struct URegularExpression;

/// A regular expression that somebody else has written, in ICU's syntax. It may need hours for one line, so unlike
/// Qt's its search can be ended. For one thread at a time.
class ForeignPattern
{
public:
    /// `mayGoOn` is asked again and again during a search.
    ForeignPattern(const QString &pattern, Qt::CaseSensitivity letterCase, std::function<bool()> mayGoOn);
    ForeignPattern(const ForeignPattern &) = delete;
    ForeignPattern &operator=(const ForeignPattern &) = delete;

    bool isValid() const { return m_expression != nullptr; }
    enum class Found { Yes, No, Unknown };
    /// Unknown if the search was ended, or needs more memory than it may have.
    Found findIn(const QString &text);

private:
    std::function<bool()> m_mayGoOn;
    std::unique_ptr<URegularExpression, void (*)(URegularExpression *)> m_expression;
};
