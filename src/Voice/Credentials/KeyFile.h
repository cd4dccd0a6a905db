#pragma once

#include <QString>

#include <optional>

/// Where a provider's key is found: in an environment variable, else in a dot-env file in `~/.brillhaven`.
/// Safe from any thread; the main thread is answered from memory (`CredentialFiles`).
struct KeyFile
{
    QStringView variable;
    QStringView fileName;

    QString path() const;
    std::optional<QString> key() const;
    std::optional<QString> keyFromEnvironment() const;
    std::optional<QString> savedKey() const;

    /// Only the user can read the file.
    [[nodiscard]] bool save(const QString &key) const;
    /// False if the file is still there.
    [[nodiscard]] bool clear() const;

    /// The key in a pasted text, which may have quotes, a "NAME_KEY=" before it, or line breaks in it.
    static QString pasted(const QString &text);
    /// No white space, which would break the file and the header it is sent in.
    static bool isOneWord(const QString &key);
    /// Enough of a key to tell it from another.
    static QString masked(const QString &key);
};
