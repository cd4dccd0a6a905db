#pragma once

#include "Dictation/Text/DictationCleanupReport.h"

/// Turns what a recogniser heard into written text, by fixed rules. Safe from any thread.
namespace TranscriptFormatter {

struct Options
{
    bool smartPunctuation = true;
    bool stripLightFillers = true;
    bool collapseRepeats = true;
    bool structureLists = true;
    bool plainShellSafe = false; ///< only the first letter is raised, and no period is added
    bool ensureEndPunctuation = false;
    bool spaceSentences = true;

    bool operator==(const Options &) const = default;

    static const Options terminal;
};

inline constexpr Options Options::terminal{
    .stripLightFillers = false, .structureLists = false, .plainShellSafe = true, .spaceSentences = false};

/// What the user has chosen.
struct Switches
{
    bool smartPunctuation = true;
    bool stripFillers = true;
    bool cleanupEnabled = true;
};

struct StripResult
{
    QString text;
    qint64 removedCount = 0;
    qint64 repeatsCount = 0; ///< words that were said again after one
};

DictationCleanupReport formatWithReport(const QString &text, const Options &options, const QString &profileKind);
QString format(const QString &text, const Options &options = {});

/// As it suits the application that gets the text; an empty identifier is none.
Options options(const QString &bundleID, Switches switches);
DictationCleanupReport formatWithReport(const QString &text, const QString &bundleID, Switches switches);
QString cleanForDictation(const QString &text, const QString &bundleID, Switches switches);

/// No runs of blanks or of empty lines, and none at the ends.
QString normalizeLayout(const QString &text);

/// Without "um", "uh" and "erm", and with tidy white space. Sentences keep their capital and their mark.
StripResult stripHesitationFillers(const QString &text);
QString restripCoreFillers(const QString &text);

QString collapseMeantRepeats(const QString &text);
QString collapseRepeatedWords(const QString &text);
QString collapseRepeatedPhrases(const QString &text);
QString collapseSyllableStammer(const QString &text);
QString structureSpokenLists(const QString &text);

} // namespace TranscriptFormatter
