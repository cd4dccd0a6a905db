#pragma once

#include <QStringList>

class SpellingDictionary;

/// Where a sentence ends, and whether a space belongs there.
namespace SentenceSpacing {

inline constexpr QStringView sentenceTerminators[] = {u".", u"!", u"?", u"…"};

/// Whether two dictations in a row would stick together.
bool needsSpaceBetween(const QString &dictated, const QString &next);
/// A dictated text with the spaces that it needs between the texts on its two sides.
QString fitted(const QString &before, const QString &text, const QString &after);
/// A few words in a field of one line are a name, a title or a search, and end in no period, unless they follow a sentence.
QString asTitle(const QString &text, const QString &before = {});
/// The period that `asTitle` took off the last dictation, if that is what stands before the next one: it was no title.
QString missingPeriod(const QString &before, const QString &last);
/// At a shell's prompt "Git status." is "git status", and what follows a sign, as a quotation mark, is a title.
QString asCommand(const QString &text, const QString &before);
/// Recognizers write all that they hear like a sentence. Within one, "We should wait." begins small, and "Slow." has no
/// period. `language` is what the recognizer was set to.
QString withinSentence(const QString &before, const QString &text, const QString &replaced, const QString &after,
                       SpellingDictionary &spelling, const QString &language);

/// "done.Next" becomes "done. Next"; names of files, hosts and versions stay whole.
QString spaceSentenceBoundaries(const QString &text);

/// These take a text as `Text::characters` gives it, and an index of that.
bool isSentenceBoundary(const QStringList &characters, qsizetype index);
bool isVersionToken(qsizetype start, const QStringList &characters);

} // namespace SentenceSpacing
