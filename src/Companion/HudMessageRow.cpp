/*
 * Builds the bubble's rows from the last four chat lines. User text is taken as it is, while other
 * lines go through a cache of plain texts by line id, which is then trimmed to the rows in use.
 * While the agent is busy, a thinking row is added or takes the place of an empty reply.
 */
#include "Companion/HudMessageRow.h"

#include "Agent/OrchestratorChatMessage.h"
#include "Island/Chat/ChatFeedPolicy.h"
#include "Language/Markdown/PlainAnswer.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;
using Role = OrchestratorChatMessage::Role;

constexpr qsizetype mostRows = 4;

QString HudAnswerTexts::of(const OrchestratorChatMessage &line)
{
    Known &known = m_known[line.idText()];
    // The plain text is worked out again only when the shown text has changed, with the reader
    // kept from last time.
    if (const QString written = line.answer().shown(); written != known.written) {
        known.written = written;
        known.plain = PlainAnswer::of(known.blocks.read(SpeechSanitizer::cutForDisplay(written)));
    }
    return known.plain;
}

void HudAnswerTexts::keepOnly(const QList<HudMessageRow> &rows)
{
    m_known.removeIf([&rows](const std::pair<const QString &, Known &> &known) {
        return std::ranges::find(rows, known.first, &HudMessageRow::id) == rows.end();
    });
}

QList<HudMessageRow> HudMessageRow::tailOf(const QList<OrchestratorChatMessage> &chat, bool isBusy,
                                           const QString &personaName, HudAnswerTexts &texts)
{
    QList<HudMessageRow> rows;
    for (const OrchestratorChatMessage &line : chat.last(std::min(chat.size(), mostRows))) {
        if (line.role == Role::User)
            rows << HudMessageRow{.id = line.idText(), .text = line.text};
        else
            rows << HudMessageRow{.id = line.idText(),
                                  .speaker = line.role == Role::System ? u"System"_s : personaName,
                                  .text = texts.of(line)};
    }
    texts.keepOnly(rows);
    if (!isBusy)
        return rows;
    // After a user's or system line the reply gets a row of its own; an assistant line that is
    // only an ellipsis is replaced in place and keeps its id.
    if (chat.isEmpty() || chat.last().role != Role::Assistant)
        rows << HudMessageRow{.id = u"hud-thinking"_s, .speaker = personaName, .isThinking = true};
    else if (ChatFeedPolicy::isChatEllipsisOnly(chat.last().text))
        rows.last() = {.id = rows.last().id, .speaker = personaName, .isThinking = true};
    return rows;
}

#include "moc_HudMessageRow.cpp"
