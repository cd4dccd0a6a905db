#pragma once

#include "Dictation/Models/DictionaryEntry.h"

#include <QList>

/// The pairs of a dictionary that do something, made ready for many texts.
class DictionaryRules
{
public:
    explicit DictionaryRules(const QList<DictionaryEntry> &entries);

    /// The longest find first, each on the result of those before. "$0" in a replacement is what was found.
    QString apply(QString text) const;

private:
    struct Rule
    {
        QString foldedFind;
        QString replace;
        bool isBuiltIn; ///< came with the program

        qsizetype indexIn(const QString &text, const QString &foldedText, qsizetype from) const;
    };

    QList<Rule> m_rules;
};
