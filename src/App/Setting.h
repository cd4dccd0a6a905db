#pragma once

#include <QString>

// The shapes of a setting. One line declares a setting with its key, default and rules. `settingsAdvanced()` reads
// it, `settingsAdvanced.set(true)` stores it.

/// On or off.
struct TruthSetting
{
    QStringView key;
    bool byDefault;

    bool operator()() const;
    void set(bool value) const;
};

/// Stored and read unchanged; empty while there is none.
struct TextSetting
{
    QStringView key;

    QString operator()() const;
    void set(const QString &value) const;
};
