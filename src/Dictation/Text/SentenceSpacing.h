#pragma once

#include <QStringList>

/// Where a sentence ends, and whether a space belongs there.
namespace SentenceSpacing {

inline constexpr QStringView sentenceTerminators[] = {u".", u"!", u"?", u"…"};

/// Whether two dictations in a row would stick together.
bool needsSpaceBetween(const QString &dictated, const QString &next);
/// A dictated text with the spaces that it needs between the texts on its two sides.
QString fitted(const QString &before, const QString &text, const QString &after);
/// Recognizers write all that they hear like a sentence. Within one, "We should wait." begins small, and "Slow." has no
/// period.
QString withinSentence(const QString &before, const QString &text, const QString &replaced, const QString &after);

/// "done.Next" becomes "done. Next"; names of files, hosts and versions stay whole.
QString spaceSentenceBoundaries(const QString &text);

/// These take a text as `Text::characters` gives it, and an index of that.
bool isSentenceBoundary(const QStringList &characters, qsizetype index);
bool isVersionToken(qsizetype start, const QStringList &characters);

} // namespace SentenceSpacing
