/*
 * Cuts a byte stream into lines and gathers their fields into events. `read` keeps an unfinished
 * line in `m_line` and an unfinished event in `m_event`, so a piece may end anywhere. Full lines
 * go to `readLine`, where a blank one closes the event. `takeUnclosed` belongs at the end of the
 * stream, as it uses up what is kept.
 */
#include "Platform/Network/ServerSentEvents.h"

#include <algorithm>
#include <utility>

QList<ServerSentEvent> ServerSentEvents::read(QByteArrayView piece)
{
    QList<ServerSentEvent> events;
    while (!piece.isEmpty()) {
        if (std::exchange(m_skipsLineFeed, false) && piece.front() == '\n') {
            piece = piece.sliced(1);
            continue;
        }
        const auto end = std::find_if(piece.begin(), piece.end(), [](char c) { return c == '\n' || c == '\r'; });
        const QByteArrayView part = piece.first(end - piece.begin());
        if (end == piece.end()) {
            m_line += part;
            break;
        }
        piece = piece.sliced(part.size() + 1);
        // `end` still points into the caller's bytes, although `piece` has moved on.
        m_skipsLineFeed = *end == '\r';

        if (m_line.isEmpty()) {
            readLine(part, events);
        } else {
            m_line += part;
            readLine(std::exchange(m_line, {}), events);
        }
    }
    return events;
}

std::optional<ServerSentEvent> ServerSentEvents::takeUnclosed()
{
    QList<ServerSentEvent> events;
    readLine(std::exchange(m_line, {}), events);
    // Stands for the missing blank line. If the line before was empty too, the event is closed
    // already and this adds none.
    readLine({}, events);
    return events.isEmpty() ? std::nullopt : std::optional(events.constLast());
}

void ServerSentEvents::readLine(QByteArrayView line, QList<ServerSentEvent> &events)
{
    if (std::exchange(m_isFirstLine, false) && line.startsWith("\xEF\xBB\xBF"))
        line = line.sliced(3);

    if (line.isEmpty()) {
        // An event without a data line is dropped here, and its name with it, so that the name
        // can't pass to the next event.
        const ServerSentEvent event = std::exchange(m_event, {});
        if (std::exchange(m_hasData, false))
            events << event;
        return;
    }

    const qsizetype colon = line.indexOf(':');
    const QByteArrayView field = colon < 0 ? line : line.first(colon);
    QByteArrayView value = colon < 0 ? QByteArrayView() : line.sliced(colon + 1);
    if (value.startsWith(' '))
        value = value.sliced(1);

    if (field == "data") {
        // The flag decides, not whether `data` is empty: two lines "data:" give "\n", and "data:
        // a" with "data: b" gives "a\nb".
        if (std::exchange(m_hasData, true))
            m_event.data += '\n';
        m_event.data += value;
    } else if (field == "event") {
        m_event.name = value.toByteArray();
    }
}
