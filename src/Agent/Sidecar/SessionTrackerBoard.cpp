#include "Agent/Sidecar/SessionTrackerBoard.h"

#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/PersonaSettings.h"
#include "Voice/Persona/VessaPersonality.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using NodeStatus = SessionTrackerNode::NodeStatus;

static QString shortDetail(const QString &text)
{
    return Text::clipped(text.trimmed(), 72, 69);
}

static QString prettyTool(QString name)
{
    QStringList words = name.replace(u'_', u' ').split(u' ', Qt::SkipEmptyParts);
    for (QString &word : words) {
        const QString initial = Text::first(word, 1);
        word = initial.toUpper() + word.sliced(initial.size());
    }
    return words.join(u' ');
}

static NodeStatus mapStatus(const QString &status)
{
    const QString word = status.toLower();
    if (Text::isAmong(word, {u"running", u"active", u"start"}))
        return NodeStatus::Running;
    if (Text::isAmong(word, {u"done", u"end", u"completed", u"success"}))
        return NodeStatus::Done;
    if (Text::isAmong(word, {u"error", u"failed"}))
        return NodeStatus::Error;
    return Text::isAmong(word, {u"processing", u"wait", u"waiting"}) ? NodeStatus::Processing : NodeStatus::Idle;
}

SessionTrackerSnapshot SessionTrackerBoard::graph(const QString &runId, const QString &project, const QString &task,
                                                  const QList<SubRun> &subs)
{
    VessaPersonality::repairLegacyVessaIdentityIfNeeded();
    const bool isRunning = subs.isEmpty() || std::ranges::count(subs, u"running"_s, &SubRun::status) > 0;
    QList<SessionTrackerNode> nodes{{.id = u"root"_s,
                                     .title = VessaPersonality::resolvedName(BrillhavenSettings::soulName()),
                                     .detail = shortDetail(task),
                                     .status = isRunning ? NodeStatus::Running : NodeStatus::Processing,
                                     .isRoot = true}};
    for (const SubRun &sub : subs) {
        nodes << SessionTrackerNode{.id = u"sub-%1-%2"_s.arg(QString::number(nodes.size() - 1), sub.name),
                                    .title = prettyTool(sub.name),
                                    .detail = shortDetail(sub.detail.isEmpty() ? sub.status : sub.detail),
                                    .status = mapStatus(sub.status)};
    }
    return {runId, project, task, nodes, Platform::current().clock->now()};
}

QList<SessionTrackerNode> SessionTrackerSnapshot::agents() const
{
    QList<SessionTrackerNode> steps = nodes;
    steps.removeIf([](const SessionTrackerNode &node) { return node.isRoot; });
    return steps;
}

int SessionTrackerSnapshot::runningCount() const
{
    return int(std::ranges::count(agents(), NodeStatus::Running, &SessionTrackerNode::status));
}

#include "moc_SessionTrackerBoard.cpp"
