#include "Platform/Network/ServerSentEvents.h"

#include "Support.h"

/// Each event as "name|data".
static QByteArrayList told(const QList<QByteArrayView> &pieces)
{
    ServerSentEvents stream;
    QByteArrayList told;
    for (const QByteArrayView piece : pieces) {
        const auto events = stream.read(piece);
        for (const ServerSentEvent &event : events)
            told << event.name + '|' + event.data;
    }
    if (const auto event = stream.takeUnclosed())
        told << "open:" + event->name + '|' + event->data;
    return told;
}

TEST(ServerSentEvents, areTheSameWhereverTheNetworkCutsThem)
{
    const struct { QByteArray stream; QByteArrayList events; } cases[] = {
        {"event: ping\ndata: {\"type\": \"ping\"}\n\ndata: [DONE]\n\n", {"ping|{\"type\": \"ping\"}", "|[DONE]"}},
        {"event: text\r\ndata: Südbalkon 🌱\r\n\r\ndata:  two blanks\r\rdata:none\n\n", {"text|Südbalkon 🌱", "| two blanks", "|none"}},
        {"\xEF\xBB\xBF" "data: first\ndata\ndata: third\n\n", {"|first\n\nthird"}},
        {": keep-alive\n\nretry: 10\nid: 7\n\nevent: alone\n\ndata:\n\n", {"|"}},
        {"event: old\n\n\n\ndata: new\n\n", {"|new"}},
        {"data: whole\n\nevent: last\ndata: rest", {"|whole", "open:last|rest"}},
        {"data: whole\n\ndata: rest\n", {"|whole", "open:|rest"}},
    };
    for (const auto &[stream, events] : cases) {
        for (qsizetype cut = 0; cut <= stream.size(); ++cut)
            EXPECT_EQ(told({QByteArrayView(stream).first(cut), QByteArrayView(stream).sliced(cut)}), events) << stream.toStdString() << cut;
        QList<QByteArrayView> bytes;
        for (qsizetype at = 0; at < stream.size(); ++at)
            bytes << QByteArrayView(stream).sliced(at, 1);
        EXPECT_EQ(told(bytes), events) << stream.toStdString();
    }
}

TEST(ServerSentEvents, doNotWaitForTheByteAfterTheirEnd)
{
    ServerSentEvents stream;
    EXPECT_EQ(stream.read("data: now\r\n\r").size(), 1);
    EXPECT_EQ(stream.read("\ndata: next\r\n\r").size(), 1);
}
