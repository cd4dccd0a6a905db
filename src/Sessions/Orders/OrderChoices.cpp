/*
 * Writes the list of possible recipients from which a brain picks one. An existing agent is
 * described by its card's details and told apart by its session id; one still to be started gets a
 * query made of kind and folder. Both forms go through OutsideText::oneLine, since names, prompts
 * and titles come from elsewhere and each recipient has to stay on its own line.
 */
#include "Sessions/Orders/OrderChoices.h"

#include "Platform/Facilities/Clock.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/SessionCardUX.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Sessions/WorkOrder.h"

using namespace Qt::StringLiterals;

constexpr qsizetype mostChoices = 20;

QString OrderChoices::lastAsked(const AgentSession &card)
{
    // Clipped to 60, so callers compare and show a shortened prompt, not the whole one.
    return Text::clippedLine(WorkOrder::goalOf(CardDetails::lastPrompt(card)), 60);
}

/// Two agents may work in one project: then the user knows them by their conversations, and the brain by id.
static QString lineOf(const AgentSession &card, const QString &home)
{
    QString details = card.sourceLabel();
    if (const QString subfolder = CardDetails::subfolder(card); !subfolder.isEmpty())
        details += ", subfolder "_L1 + subfolder;
    if (const QString name = SessionIslandPrefs::shared().givenTitle(card); !name.isEmpty())
        details += u", called \"%1\""_s.arg(name);
    if (card.gitBranch)
        details += ", branch "_L1 + *card.gitBranch;
    const QString asked = OrderChoices::lastAsked(card);
    if (!asked.isEmpty())
        details += u", last asked \"%1\""_s.arg(asked);
    const QString title = SessionCardUX::subtitle(card, home).value_or(QString());
    // A title that the prompt already begins with would say the same twice. One that is merely the
    // working folder is introduced as a place and not as a title.
    if (!title.isEmpty() && !asked.startsWith(title))
        details += (title == Paths::abbreviatingHome(card.cwd, home) ? u", in %1"_s : u", titled \"%1\""_s)
                       .arg(Text::clippedLine(title, 60));
    if (SessionWatchService::needsUser(card))
        details += ", waiting for the user"_L1;
    if (SessionVoiceControl::hasEnded(card))
        details += ", ended, would be resumed"_L1;
    // The id comes last, after everything that two agents may have in common.
    return OutsideText::oneLine(u"%1 (%2, session id %3)"_s.arg(card.projectName, details, card.id));
}

// Other means that the kind is still open. Its query then names claude as an example, such as
// "claude in /work/lantern", and the line says so with "for one".
static QString lineOf(const OrderRecipient &newAgent)
{
    const bool isKnown = newAgent.kind != LiveAgentKind::Other;
    const QString name = isKnown ? LiveAgentKinds::displayName(newAgent.kind) : u"agent"_s;
    const QString source = isKnown ? LiveAgentKinds::sessionSource(newAgent.kind) : u"claude"_s;
    // The word "new" is added only for another agent beside an existing one, giving "new claude in
    // /work/lantern".
    const QString query =
        OutsideText::oneLine(u"%1%2 in %3"_s.arg(newAgent.isAnother ? u"new "_s : QString(), source, newAgent.folder));
    return isKnown ? u"a new %1: query \"%2\""_s.arg(name, query)
                   : u"a new agent of the kind that the user wants: query \"%1\", for one"_s.arg(query);
}

QString OrderChoices::listed(const QList<OrderRecipient> &recipients, const QString &home)
{
    QStringList lines;
    // Of 25 recipients the first 20 are listed and the rest dropped without a note, so the order
    // of the list matters.
    for (const OrderRecipient &recipient : recipients.mid(0, mostChoices))
        lines << "- "_L1 + (recipient.agent ? lineOf(*recipient.agent, home) : lineOf(recipient));
    return lines.join(u'\n');
}
