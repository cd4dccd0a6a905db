#pragma once

#include <QStringList>

/// What a recognizer is likely to make of a wake phrase.
namespace WakePhrasePolicy {

/// The phrases in normal form, with the names' sound-alikes and other greetings; longest first.
QStringList needles(const QStringList &phrases);
/// The needles, and the other greetings for the sound-alikes too.
QStringList biasPhrases(const QStringList &phrases);

/// Those of one length keep their order.
QStringList longestFirst(QStringList phrases);

} // namespace WakePhrasePolicy
