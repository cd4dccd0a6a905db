#include "Sessions/Grouping/CLISessionGroupPolicy.h"

#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/SessionOrder.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

static constexpr struct
{
    QStringView key, label;
} sourceOrder[] = {
    {u"vessa", {}}, // under the persona's name
    {u"crewhall", u"Crewhall"},
    {u"herdr", u"Herdr"},
    {u"velmora", u"Velmora Bot"},
    {u"t3", u"T3 Code"},
    {u"cursor", u"Cursor"},
    {u"claude", u"Claude"},
    {u"grok", u"Grok"},
    {u"opengrok", u"OpenGrok"},
    {u"quor", u"Quor"},
    {u"codex", u"Codex"},
    {u"vaviru", u"Vaviru"},
    {u"pi", u"Pi"},
    {u"opencode", u"OpenCode"},
};

static bool matchAgentSource(const AgentSession &card, QStringView key)
{
    const QString &source = card.source;
    if (key == u"vessa")
        return card.isPersonaCard();
    if (key == u"pi")
        return source == key || source.startsWith(u"pi-") || source == u"pi_agent";
    if (key == u"opencode")
        return source.startsWith(key) || source == u"open-code" || source == u"open_code";
    if (key == u"cursor" || key == u"codex" || key == u"vaviru" || key == u"claude")
        return source.startsWith(key);
    return source == key;
}

static bool belongsTo(const AgentSession &card, QStringView key)
{
    if (card.isVelmoraBotActivity())
        return key == u"velmora";
    if (key == u"crewhall")
        return card.source == key || card.id == u"app:crewhall" || card.parentSessionId == "app:crewhall"_L1;
    if (key == u"herdr")
        return SessionHostAppPolicy::isHerdrSurface(card);
    return matchAgentSource(card, key) && !card.isHostAppCard() && !card.isHostedByApp();
}

QList<SessionGroup> CLISessionGroupPolicy::grouped(const QList<AgentSession> &cards)
{
    const QList<AgentSession> sorted = SessionOrder::newestFirst(cards);
    QList<SessionGroup> groups;
    QSet<QString> used;
    for (const auto &[key, label] : sourceOrder) {
        QList<AgentSession> members;
        for (const AgentSession &card : sorted) {
            if (belongsTo(card, key)) {
                members << card;
                used << card.id;
            }
        }
        if (!members.isEmpty())
            groups << SessionGroups::counted(label.isNull() ? VessaPersonality::currentName() : label.toString(),
                                             members);
    }

    QList<AgentSession> others;
    std::ranges::copy_if(sorted, std::back_inserter(others),
                         [&](const AgentSession &card) { return !used.contains(card.id); });
    if (!others.isEmpty())
        groups << SessionGroups::counted(u"Other"_s, others);
    return SessionGroups::sortGroups(std::move(groups));
}
