#pragma once

#include <QList>
#include <QString>

#include <optional>

/// One row of an enumeration's table. The table is what `cases(Enum)` returns, a function beside the enumeration.
template<typename Enum>
struct Case
{
    Enum value;
    QStringView rawValue; ///< as files and other programs know it
    QStringView label = {}; ///< as the user reads it
};

/// Enumerations as texts.
namespace Cases {

template<typename Enum>
Case<Enum> of(Enum value)
{
    for (const Case<Enum> &row : cases(value)) {
        if (row.value == value)
            return row;
    }
    return {value, {}};
}

template<typename Enum>
QString rawValue(Enum value)
{
    return of(value).rawValue.toString();
}

template<typename Enum>
QString label(Enum value)
{
    return of(value).label.toString();
}

/// Letter case and blanks count.
template<typename Enum>
std::optional<Enum> fromRawValue(QStringView text)
{
    for (const Case<Enum> &row : cases(Enum())) {
        if (row.rawValue == text)
            return row.value;
    }
    return std::nullopt;
}

template<typename Enum>
QList<Enum> all()
{
    QList<Enum> values;
    for (const Case<Enum> &row : cases(Enum()))
        values << row.value;
    return values;
}

} // namespace Cases

/// Defines `cases` for an enumeration from its rows: `CASES(Side, {Left, u"left"}, {Right, u"right"})`.
#define CASES(Enum, ...)                                     \
    inline const auto &cases(Enum)                           \
    {                                                        \
        using enum Enum;                                     \
        static constexpr Case<Enum> table[] = {__VA_ARGS__}; \
        return table;                                        \
    }
