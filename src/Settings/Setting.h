#pragma once

#include "Platform/Cases.h"

#include <QString>

#include <limits>

// The shapes of a setting. One line declares a setting with its key, default and rules. `settingsAdvanced()` reads
// it, `settingsAdvanced.set(true)` stores it. What can't be read as its shape reads as the default, and stays stored.

/// On or off.
struct TruthSetting
{
    QStringView key;
    bool byDefault;

    bool operator()() const;
    void set(bool value) const;
};

/// When a text loses the white space at its ends.
enum class Trim { Never, OnRead, OnWrite, Always };

/// An empty text reads as the default too.
struct TextSetting
{
    QStringView key;
    QStringView byDefault = {};
    Trim trim = Trim::Never;

    QString operator()() const;
    void set(const QString &value) const;
};

/// A key or token. It lies among the platform's secrets; one that an older version left among the settings moves there.
struct SecretSetting
{
    QStringView key;
    Trim trim = Trim::Never;

    QString operator()() const;
    void set(const QString &value) const;
};

/// Clamped when read and when stored. A text is no number, whatever it spells.
struct NumberSetting
{
    QStringView key;
    double byDefault;
    double least = std::numeric_limits<double>::lowest();
    double most = std::numeric_limits<double>::max();

    double operator()() const;
    void set(double value) const;
};

/// As a `NumberSetting`, but a number with a fraction reads as the default too.
struct WholeSetting
{
    QStringView key;
    int byDefault;
    int least;
    int most;

    int operator()() const;
    void set(int value) const;
};

/// A case of an enumeration, stored as its raw value.
template<typename Enum>
struct ChoiceSetting
{
    QStringView key;
    Enum byDefault;

    Enum operator()() const { return Cases::fromRawValue<Enum>(TextSetting{key}()).value_or(byDefault); }
    void set(Enum value) const { TextSetting{key}.set(Cases::rawValue(value)); }
};

/// A setting that only somebody outside the program changes.
template<typename Shape>
struct ReadOnly : Shape
{
    void set(auto) const = delete;
};
