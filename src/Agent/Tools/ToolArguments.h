#pragma once

#include <QJsonObject>
#include <QString>

#include <optional>

/// The arguments of a call, as loosely typed as brains write them. What can't be read counts as absent.
struct ToolArguments
{
    QJsonObject values;

    std::optional<QString> optionalText(QStringView key) const;
    /// Also a number, as it is written.
    std::optional<QString> textOrNumber(QStringView key) const;
    /// Empty if absent.
    QString text(QStringView key) const;
    /// None if nothing is left.
    std::optional<QString> trimmedText(QStringView key) const;
    /// A number without its fraction, or a text of digits. What is beyond an `int` becomes the nearest one.
    std::optional<int> intArg(QStringView key) const;
    /// Also a number, and such texts as "yes" and "off".
    std::optional<bool> boolArg(QStringView key) const;
    /// For flags that take a safeguard away: only true and "true" count.
    bool isTrue(QStringView key) const;
};
