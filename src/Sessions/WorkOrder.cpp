#include "Sessions/WorkOrder.h"

#include "Platform/Expression.h"
#include "Sessions/Orders/OrderReceipt.h"

using namespace Qt::StringLiterals;

static constexpr auto beginning = "You are the coding agent in a live "_L1;

QString WorkOrder::opening(const QString &agent)
{
    return beginning + agent + " window. Execute the work order below. The user is watching this session."_L1;
}

/// The goal of an order by an earlier version, which put it behind the opening, and a mark like "Task: #3fa9c2 " in
/// front.
static QString goalOfFormer(const QString &order)
{
    // Where a terminal got it as one line, "⏎" stands for each break. "## Project context" comes next, if anything does.
    static const Expression goal(uR"((?s)^[^#]{1,200}## Goal[\s⏎]+(\S.*?)[\s⏎]*(?:$|(?<=[\s⏎])#(?:$|#\s?(?:$|P))))");
    // "[Project: lantern · ~/lantern] fix the test ## User said (voice) fix the, um, test"
    static const Expression frame(uR"((?s)^\[Project: [^\]]*\][\s⏎]+|[\s⏎]+## User said(?: \(voice\))?[\s⏎].*$)");
    if (!order.startsWith(beginning))
        return QString(order).remove(frame);
    const QRegularExpressionMatch match = goal->match(order);
    return match.hasMatch() ? match.captured(1) : order;
}

QString WorkOrder::goalOf(const QString &text)
{
    static const Expression formerMark(uR"(^Task: #[0-9a-f]{6} )");
    // What follows the goal: "fix the test⏎⏎You are the coding agent in a live Claude window. …"
    static const Expression frame(
        uR"((?s)[\s⏎]+(?:You are the coding agent in a live |\[Project: |## User said|\(Brillhaven #).*$)");
    if (text.startsWith(beginning) || text.contains(formerMark))
        return goalOfFormer(QString(text).remove(formerMark));
    const bool isOrder = text.contains(beginning) || text.contains(OrderReceipt::beginOfMark);
    return isOrder ? QString(text).remove(frame) : text;
}

/// Codex names a session after its first 60 characters, which may end within the opening: "Fix the test You are the…"
static QString withoutCutOpening(const QString &title)
{
    for (qsizetype length = title.endsWith(u'…') ? beginning.size() : 0; length > 0; --length) {
        const QString end = u' ' + beginning.first(length) + u'…';
        if (title.endsWith(end))
            return title.chopped(end.size());
    }
    return title;
}

void WorkOrder::shorten(AgentSession &card)
{
    for (SessionChatMessage &message : card.recentMessages) {
        if (message.isUser)
            message.text = goalOf(message.text);
    }
    if (card.subtitle)
        card.subtitle = withoutCutOpening(goalOf(*card.subtitle));
    if (card.subtitleText().startsWith(beginning)) // Codex names a session after the first words that it gets
        card.subtitle.reset();
}
