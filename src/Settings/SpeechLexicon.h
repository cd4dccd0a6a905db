#pragma once

#include <QList>
#include <QString>

#include <functional>

/// Corrects what a recognizer is known to mishear. Safe from any thread.
namespace SpeechLexicon {

struct Alias
{
    QString from; ///< as heard, in lower case
    QString to;
    bool isSentence = false; ///< nothing else may be said
    bool operator==(const Alias &) const = default;
};

/// From the samples of the voice profile, as last read.
QList<Alias> profileAliases();
/// Reads the voice profile anew, in the background. Main thread only.
void reloadProfileAliases();
QList<Alias> userAliases();

struct Masked
{
    QString text;
    std::function<QString(QString)> unmask;
};
/// Puts placeholders for paths and for names in snake_case and kebab-case.
Masked maskStructureSpans(const QString &text);
QString applyAliasesPreservingStructure(const QString &text);

} // namespace SpeechLexicon
