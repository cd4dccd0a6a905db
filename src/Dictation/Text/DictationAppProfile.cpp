#include "Dictation/Text/DictationAppProfile.h"

#include "Dictation/Text/Tables/AppProfileTable.h"
#include "Platform/Text.h"

using namespace AppProfileTable;

static Kind kindOf(const QString &identifier)
{
    if (Text::containsAny(identifier, shellWords) || Text::containsAny(identifier, linuxShellWords))
        return Kind::Shell;
    if (Text::containsAny(identifier, chatWords) || (identifier.contains(u"teams") && identifier.contains(u"chat")))
        return Kind::Chat;
    if (Text::containsAny(identifier, emailWords))
        return Kind::Email;
    if (Text::containsAny(identifier, proseWords))
        return Kind::Prose;
    if (Text::containsAny(identifier, codeWords) || Text::containsAny(identifier, linuxCodeWords))
        return Kind::Code;
    return Kind::Prose;
}

DictationAppProfile DictationAppProfile::profile(const QString &bundleID)
{
    return *std::ranges::find(profiles, kindOf(bundleID.toLower()), &DictationAppProfile::kind);
}

TranscriptFormatter::Options DictationAppProfile::formatterOptions(TranscriptFormatter::Switches switches) const
{
    const bool cleans = switches.cleanupEnabled;
    return {.smartPunctuation = cleans && switches.smartPunctuation,
            .stripLightFillers = cleans && switches.stripFillers && stripsFillers,
            .collapseRepeats = cleans,
            .structureLists = cleans && structuresLists,
            .plainShellSafe = shellSafe,
            .ensureEndPunctuation = cleans && switches.smartPunctuation && endsWithPunctuation,
            .spaceSentences = kind != Kind::Shell && kind != Kind::Code};
}
