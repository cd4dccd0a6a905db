/*
 * Derives the state, the colour and the spoken and written sentences of a card from its fields.
 * Nothing is stored, so a changed field shows at the next call; waiting for the user goes before
 * whatever the session itself says.
 */
#include "Sessions/Feed/SessionCard.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

SessionCard::Activity SessionCard::activityOf(const AgentSession &session)
{
    // Work goes first: a running persona card with "error" in its subtitle is still working.
    if (session.isBusy())
        return Activity::Working;
    // An agent's own title may be "Fix the error page".
    const bool hasFailed = session.isPersonaCard()
        && Text::containsAny(session.subtitleText().toLower(), {u"interrupt", u"error", u"fail"});
    return hasFailed ? Activity::Failed : Activity::Resting;
}

AgentColors::AgentColor SessionCard::sourceColor() const
{
    // These sources are settled before the table of agents is asked; one unknown to both is green.
    if (Text::isAmong(session.source, {u"herdr", u"herdr-pane"}))
        return AgentColors::Blue;
    if (Text::isAmong(session.source, {u"cursor-subagent", u"vessa-sub"}))
        return AgentColors::Lavender;
    const CodingAgent *agent = CodingAgents::withSource(session.source);
    return agent ? agent->color : AgentColors::Green;
}

QString SessionCard::help() const
{
    // The first case that holds decides, so a waiting card still says "Select" while the list is
    // edited.
    if (editing)
        return (selected ? "Deselect "_L1 : "Select "_L1) + title;
    if (session.isHostAppCard())
        return "Open "_L1 + title;
    if (session.isPersonaCard())
        return u"Show run activity · "_s + title;
    // Both values go in with one call, so a "%1" within the title is left alone.
    const QString focus = u"Focus %1 · %2 on screen"_s.arg(session.sourceLabel(), title);
    return waitingForUser ? u"Needs your input · "_s + focus : focus;
}

static QString spoken(SessionCard::Activity activity)
{
    switch (activity) {
    case SessionCard::Activity::Working: return u"working"_s;
    case SessionCard::Activity::Waiting: return u"needs input"_s;
    case SessionCard::Activity::Failed: return u"failed"_s;
    case SessionCard::Activity::Resting: break;
    }
    return u"idle"_s;
}

QString SessionCard::spokenSummary() const
{
    QStringList parts{title, session.sourceLabel(), spoken(activity()), age};
    if (stale)
        parts << u"saved"_s;
    return parts.join(", "_L1);
}

#include "moc_SessionCard.cpp"
