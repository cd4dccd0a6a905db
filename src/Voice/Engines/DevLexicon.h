#pragma once

#include "Platform/Facilities/Bundle.h"

#include <QSet>
#include <QStringList>
#include <QUrl>

#include <optional>

/// The words of developers, which a recogniser is told to expect. Safe from any thread.
namespace DevLexicon {

inline constexpr int contextualStringLimit = 100;

struct Entry
{
    QString term;
    QStringList spoken;
    QString category;
    bool codeOnly = false;

    bool operator==(const Entry &) const = default;
};

struct LexiconFile
{
    QString text;
    QUrl url;

    bool operator==(const LexiconFile &) const = default;
};

/// The first call of any of these five reads the lexicon file, so it belongs in the background.
QStringList contextualStrings(int limit);
/// The words of `contextualStrings` as a text that Whisper is to believe it has just heard.
QString whisperPrompt();
const QList<Entry> &entries();
QSet<QString> categories();
QString resourceText();

std::optional<LexiconFile> lexiconFile(const Bundle &bundle);
QList<Entry> entries(const QString &text);

/// First as many terms of each category as its quota, then one more of each in turn. No term comes twice, whatever its
/// case.
QStringList prioritize(const QList<Entry> &entries, int limit);

} // namespace DevLexicon
