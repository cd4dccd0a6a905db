#pragma once

#include <QDateTime>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QString>

#include <optional>
#include <type_traits>
#include <utility>

/// JSON of this program and of others. Nothing is converted: a value of another type is none, not 0 or "".
namespace Json {

/// The object or list that makes up the whole text; undefined if anything is wrong with it.
QJsonValue parse(QByteArrayView text);

/// The keys are sorted, so equal values always give equal texts.
QByteArray text(const QJsonValue &objectOrArray, QJsonDocument::JsonFormat layout = QJsonDocument::Compact);

/// Exact to 64 bits; a number with a fraction is none.
std::optional<qint64> toWholeNumber(const QJsonValue &value);

/// Files store a time as seconds since the beginning of 2001, with their fraction.
std::optional<QDateTime> toTime(const QJsonValue &value);
QJsonValue fromTime(const QDateTime &time);

/// The value, if it is a `T`: text, truth, number, whole number, time, object, array, a record (a type with
/// `static std::optional<T> fromJson(const QJsonObject &)`), or a list in which everything is of such a type.
template<typename T>
std::optional<T> as(const QJsonValue &value)
{
    if constexpr (std::is_same_v<T, QString>) {
        if (value.isString())
            return value.toString();
    } else if constexpr (std::is_same_v<T, bool>) {
        if (value.isBool())
            return value.toBool();
    } else if constexpr (std::is_floating_point_v<T>) {
        if (value.isDouble())
            return T(value.toDouble());
    } else if constexpr (std::is_integral_v<T>) {
        if (const auto number = toWholeNumber(value); number && std::in_range<T>(*number))
            return T(*number);
    } else if constexpr (std::is_same_v<T, QDateTime>) {
        return toTime(value);
    } else if constexpr (std::is_same_v<T, QJsonObject>) {
        if (value.isObject())
            return value.toObject();
    } else if constexpr (std::is_same_v<T, QJsonArray>) {
        if (value.isArray())
            return value.toArray();
    } else if constexpr (requires { T::fromJson(QJsonObject()); }) {
        if (value.isObject())
            return T::fromJson(value.toObject());
    } else {
        if (!value.isArray())
            return std::nullopt;
        T list;
        for (const QJsonValue &element : value.toArray()) {
            auto entry = as<typename T::value_type>(element);
            if (!entry)
                return std::nullopt;
            list << *std::move(entry);
        }
        return list;
    }
    return std::nullopt;
}

/// Reads a record, member by member: `Json::read(object, "id"_L1, rule.id, "lastRunAt"_L1, rule.lastRunAt)`.
/// False if one is missing or of another type; only a `std::optional` may be missing or null.
template<typename T, typename... Others>
bool read(const QJsonObject &object, QLatin1StringView name, T &into, Others &&...others)
{
    const QJsonValue value = object[name];
    if constexpr (requires { into.has_value(); }) {
        into = as<typename T::value_type>(value);
        if (!into && !value.isNull() && !value.isUndefined())
            return false;
    } else {
        auto found = as<T>(value);
        if (!found)
            return false;
        into = *std::move(found);
    }
    if constexpr (sizeof...(others) > 0)
        return read(object, others...);
    else
        return true;
}

/// The way back from `as`; a record has `QJsonObject toJson() const`. A `std::optional` without value is left out:
/// `QJsonObject{{"id"_L1, rule.id}, {"lastRunAt"_L1, Json::from(rule.lastRunAt)}}`.
template<typename T>
QJsonValue from(const T &data)
{
    if constexpr (requires { data.has_value(); }) {
        return data ? from(*data) : QJsonValue(QJsonValue::Undefined);
    } else if constexpr (std::is_same_v<T, QDateTime>) {
        return fromTime(data);
    } else if constexpr (requires { data.toJson(); }) {
        return data.toJson();
    } else if constexpr (std::is_constructible_v<QJsonValue, const T &>) {
        return QJsonValue(data);
    } else {
        QJsonArray array;
        for (const auto &element : data)
            array << from(element);
        return array;
    }
}

} // namespace Json
