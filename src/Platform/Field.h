#pragma once

#include <QObject>
#include <QVariant>

#include <optional>

/// What views get of a value that may be absent: the value, or `undefined`.
template<typename T>
QVariant forViews(const std::optional<T> &value)
{
    return value ? QVariant::fromValue(*value) : QVariant();
}

/// A member of a `Q_GADGET` record that views can read.
#define FIELD(Type, name, ...)                 \
public:                                        \
    Q_PROPERTY(Type name MEMBER name CONSTANT) \
    Type name{__VA_ARGS__};

/// A `FIELD` that may be absent.
#define OPTIONAL_FIELD(Type, name)                         \
public:                                                    \
    Q_PROPERTY(QVariant name READ name##ForViews CONSTANT) \
    std::optional<Type> name;                              \
    QVariant name##ForViews() const                        \
    {                                                      \
        return forViews(name);                             \
    }
