#include "Sessions/WorkOrder.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

static constexpr auto beginning = "You are the coding agent in a live "_L1;
static constexpr auto beginningOfMarked = "Task: #"_L1;

QString WorkOrder::opening(const QString &agent)
{
    return beginning + agent + " window. Execute the work order below. The user is watching this session."_L1;
}

QString WorkOrder::goalOf(const QString &text)
{
    // Where a terminal got it as one line, "⏎" stands for each break. "## Project context" comes next, if anything does.
    static const Expression goal(uR"((?s)^[^#]{1,200}## Goal[\s⏎]+(\S.*?)[\s⏎]*(?:$|(?<=[\s⏎])#(?:$|#\s?(?:$|P))))");
    static const Expression mark(uR"(^Task: #[0-9a-f]{6} )");
    const QString order = text.startsWith(beginningOfMarked) ? QString(text).remove(mark) : text;
    if (!order.startsWith(beginning)) {
        // What was a whole brief already was sent as it stood, between these.
        static const Expression frame(uR"((?s)^\[Project: [^\]]*\][\s⏎]+|[\s⏎]+## User said(?: \(voice\))?[\s⏎].*$)");
        return order.size() < text.size() ? QString(order).remove(frame) : order;
    }
    const QRegularExpressionMatch match = goal->match(order);
    return match.hasMatch() ? match.captured(1) : order;
}

void WorkOrder::shorten(AgentSession &card)
{
    const auto isOrder = [](const SessionChatMessage &message) {
        return message.isUser && (message.text.startsWith(beginning) || message.text.startsWith(beginningOfMarked));
    };
    if (std::ranges::any_of(std::as_const(card.recentMessages), isOrder)) {
        for (SessionChatMessage &message : card.recentMessages)
            message.text = message.isUser ? goalOf(message.text) : message.text;
    }
    if (card.subtitle)
        card.subtitle = goalOf(*card.subtitle);
    if (card.subtitleText().startsWith(beginning)) // Codex names a session after the first words that it gets
        card.subtitle.reset();
}
