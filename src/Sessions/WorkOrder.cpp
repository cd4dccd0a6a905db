#include "Sessions/WorkOrder.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

static constexpr auto beginning = "You are the coding agent in a live "_L1;

QString WorkOrder::opening(const QString &agent)
{
    return beginning + agent + " window. Execute the work order below. The user is watching this session."_L1;
}

QString WorkOrder::goalOf(const QString &text)
{
    // Where a terminal got it as one line, "⏎" stands for each break. "## Project context" comes next, if anything does.
    static const Expression goal(uR"((?s)^[^#]{1,200}## Goal[\s⏎]+(\S.*?)[\s⏎]*(?:$|(?<=[\s⏎])#(?:$|#\s?(?:$|P))))");
    if (!text.startsWith(beginning))
        return text;
    const QRegularExpressionMatch match = goal->match(text);
    return match.hasMatch() ? match.captured(1) : text;
}

void WorkOrder::shorten(AgentSession &card)
{
    const auto isOrder = [](const SessionChatMessage &message) {
        return message.isUser && message.text.startsWith(beginning);
    };
    if (std::ranges::any_of(std::as_const(card.recentMessages), isOrder)) {
        for (SessionChatMessage &message : card.recentMessages)
            message.text = message.isUser ? goalOf(message.text) : message.text;
    }
    if (card.subtitle)
        card.subtitle = goalOf(*card.subtitle);
}
