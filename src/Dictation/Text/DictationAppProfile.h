#pragma once

#include "Dictation/Text/TranscriptFormatter.h"
#include "Platform/Cases.h"

/// The sort of application that dictated text goes to, and how text is written there.
struct DictationAppProfile
{
    enum class Kind { Shell, Code, Chat, Email, Prose };

    Kind kind = Kind::Prose;
    bool shellSafe = false;
    bool stripsFillers = false;
    bool endsWithPunctuation = false;
    bool structuresLists = false;
    QStringView styleHint;

    /// An empty identifier is none, and gives prose.
    static DictationAppProfile profile(const QString &bundleID);

    TranscriptFormatter::Options formatterOptions(TranscriptFormatter::Switches switches) const;
};

CASES(DictationAppProfile::Kind, {Shell, u"shell"}, {Code, u"code"}, {Chat, u"chat"}, {Email, u"email"},
      {Prose, u"prose"})
