#pragma once

#include <QByteArray>
#include <QList>

#include <optional>

struct ServerSentEvent
{
    QByteArray name; ///< empty if the server gave none
    QByteArray data;
};

/// Reads a stream of server-sent events that arrives in pieces of any size.
class ServerSentEvents
{
public:
    /// The events that `piece` completes.
    QList<ServerSentEvent> read(QByteArrayView piece);

    /// The last event, if the stream ended before the blank line that closes it.
    std::optional<ServerSentEvent> takeUnclosed();

    /// How much is kept of an event that is not complete yet.
    qsizetype pendingSize() const { return m_line.size() + m_event.data.size(); }

private:
    void readLine(QByteArrayView line, QList<ServerSentEvent> &events);

    QByteArray m_line;
    ServerSentEvent m_event;
    bool m_hasData = false;
    bool m_isFirstLine = true;
    bool m_skipsLineFeed = false; // "\r\n" ends one line, not two, also when cut in the middle
};
