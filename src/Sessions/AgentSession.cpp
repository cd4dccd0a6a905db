#include "Sessions/AgentSession.h"

#include "Platform/Text.h"
#include "Settings/CodingAgent.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

static constexpr struct
{
    QStringView source, label;
} labels[] = {
    {u"cursor-cloud", u"Cursor Cloud"},
    {u"cursor-subagent", u"Sub"},
    {u"vessa-sub", u"Sub"},
    {u"velmora", u"Velmora Bot"},
    {u"t3", u"T3 Code"},
    {u"crewhall", u"Team"},
    {u"herdr", u"Herdr"},
    {u"herdr-pane", u"Herdr"},
};

QDateTime AgentSession::distantPast()
{
    static const QDateTime past(QDate(1, 1, 1), QTime(0, 0), Qt::UTC);
    return past;
}

QString AgentSession::sourceLabel() const
{
    for (const auto &row : labels) {
        if (row.source == source)
            return row.label.toString();
    }
    if (const CodingAgent *agent = CodingAgents::withSource(source))
        return agent->displayName;
    return source == "vessa"_L1 ? VessaPersonality::currentName() : Text::capitalized(source);
}

QString AgentSession::timeAgo(const QDateTime &now) const
{
    const qint64 minutes = lastActivity.msecsTo(now) / 60'000;
    if (minutes < 1)
        return u"<1m"_s;
    return minutes < 60 ? u"%1m"_s.arg(minutes) : u"%1h"_s.arg(minutes / 60);
}

QString AgentSession::shortId() const
{
    const QStringList components = id.split(u':', Qt::SkipEmptyParts);
    return Text::first(components.isEmpty() ? id : components.last(), 8);
}

bool AgentSession::isSubagent() const
{
    return parentSessionId || source.contains("subagent"_L1) || id.contains(":sub:"_L1);
}

bool AgentSession::isPersonaCard() const
{
    return source == "vessa"_L1 || source == "vessa-sub"_L1;
}

bool AgentSession::isHostAppCard() const
{
    return id.startsWith("app:"_L1) || source == "crewhall"_L1 || source == "herdr"_L1;
}

bool AgentSession::isHostedByApp() const
{
    return parentSessionId && parentSessionId->startsWith("app:"_L1);
}

bool AgentSession::isVelmoraBotActivity() const
{
    return hostAppBundleID == velmoraBotBundleID || source == "velmora"_L1;
}

#include "moc_AgentSession.cpp"
