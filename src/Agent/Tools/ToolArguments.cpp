#include "Agent/Tools/ToolArguments.h"

#include "Platform/Json.h"
#include "Platform/Text.h"

#include <cmath>

using namespace Qt::StringLiterals;

std::optional<QString> ToolArguments::optionalText(QStringView key) const
{
    return Json::as<QString>(values[key]);
}

std::optional<QString> ToolArguments::textOrNumber(QStringView key) const
{
    const QJsonValue value = values[key];
    return value.isDouble() ? std::optional(value.toVariant().toString()) : optionalText(key);
}

QString ToolArguments::text(QStringView key) const
{
    return values[key].toString();
}

std::optional<QString> ToolArguments::trimmedText(QStringView key) const
{
    const QString trimmed = text(key).trimmed();
    return trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
}

std::optional<int> ToolArguments::intArg(QStringView key) const
{
    const QJsonValue value = values[key];
    std::optional<qint64> number = Text::toWholeNumber(value.toString());
    if (value.isDouble() && std::abs(value.toDouble()) < 0x1p63)
        number = qint64(value.toDouble());
    if (!number)
        return std::nullopt;
    return int(std::clamp<qint64>(*number, INT_MIN, INT_MAX));
}

std::optional<bool> ToolArguments::boolArg(QStringView key) const
{
    const QJsonValue value = values[key];
    if (value.isDouble())
        return value.toDouble() != 0;
    const QString word = value.toString().trimmed().toLower();
    if (Text::isAmong(word, {u"1", u"true", u"yes", u"y", u"on"}))
        return true;
    if (Text::isAmong(word, {u"0", u"false", u"no", u"n", u"off"}))
        return false;
    return Json::as<bool>(value);
}

bool ToolArguments::isTrue(QStringView key) const
{
    return values[key].toBool() || text(key).compare("true"_L1, Qt::CaseInsensitive) == 0;
}
