#pragma once

#include <QString>

/// Turns what a recogniser heard into written text, by fixed rules. Safe from any thread.
namespace TranscriptFormatter {

QString format(const QString &text);

/// No runs of blanks or of empty lines, and none at the ends.
QString normalizeLayout(const QString &text);

/// Without "um", "uh" and "erm", and with tidy white space. Sentences keep their capital and their mark.
QString restripCoreFillers(const QString &text);

} // namespace TranscriptFormatter
