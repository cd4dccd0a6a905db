/*
 * Describes Pi to the rest of the program: finding and reading sessions is handed to PiSessions
 * and PiTranscript, while the small functions here answer what depends on the screen, the working
 * folder or Pi's own environment.
 */
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Pi/PiSessions.h"
#include "Sessions/Agents/Pi/PiTranscript.h"

using namespace Qt::StringLiterals;

static std::optional<AgentPrompt> promptOn(const TerminalScreen &screen)
{
    return AgentPrompt::betweenRules(screen, {});
}

static bool mayShowOpeningDialog(const AgentSession &card, const QList<AgentSession> &, const Platform &)
{
    return FileStamp::of(card.cwd + "/.pi"_L1).has_value();
}

// A folder chosen through PI_CODING_AGENT_SESSION_DIR is searched first; the general search of
// conversations follows if none is chosen or the mark is not found there.
static std::optional<QString> writtenSince(const AgentSession &agent, const QString &mark)
{
    // Without a readable environment of the process, this program's own has to do.
    const auto environment = AgentPlaces::environmentOf(agent.cliPidOrZero(), *Platform::current().processes)
                                 .value_or(QProcessEnvironment::systemEnvironment());
    const QString chosen = environment.value(u"PI_CODING_AGENT_SESSION_DIR"_s);
    const auto written = chosen.isEmpty() ? std::nullopt : OrderReceipt::inFilesBelow(chosen, agent, mark);
    return written ? written : OrderReceipt::inConversations(agent, mark);
}

constinit const AgentDriver AgentDrivers::pi{
    .cardsOf = PiSessions::cardsOf,
    .files = PiSessions::files,
    .read = PiTranscript::read,
    .promptOn = promptOn,
    .mayShowOpeningDialog = mayShowOpeningDialog,
    .writtenSince = writtenSince,
    .altReturnSends = true,
};
