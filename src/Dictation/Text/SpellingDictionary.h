#pragma once

#include <QHash>
#include <QString>

#include <memory>
#include <mutex>

class Hunspell;

/// The desktop's own dictionaries for spelling. Reading one takes a moment, so not on the main thread.
class SpellingDictionary
{
public:
    SpellingDictionary();
    ~SpellingDictionary();

    /// Whether the word begins small within a sentence. False without a dictionary for the language, and for names.
    bool beginsSmall(const QString &word, const QString &language);

private:
    Hunspell *dictionary(const QString &language);

    std::mutex m_use;
    QHash<QString, std::shared_ptr<Hunspell>> m_read; ///< by the language; null if there is none
};
