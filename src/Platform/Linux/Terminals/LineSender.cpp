#include "Platform/Linux/Terminals/LineSender.h"

#include "Platform/Linux/Terminals/Patience.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using Handover = TerminalRoad::Handover;
using Road = TerminalDelivery::Road;
using enum TerminalDelivery::Outcome;

constexpr auto readingTime = 1500ms;
constexpr auto settlingTime = 150ms;

LineSender::LineSender(const TerminalSeat &seat, Line line, std::function<bool()> mayPressReturn, std::stop_token stop)
    : m_device(seat),
      m_isWatching(m_device.watch()),
      m_line(std::move(line)),
      m_mayPressReturn(std::move(mayPressReturn)),
      m_stop(std::move(stop))
{
}

TerminalDelivery LineSender::sendBy(TerminalRoad &road)
{
    if (m_stop.stop_requested())
        return {.reason = u"sending was stopped"_s};
    if (!isReady() || !m_isWatching)
        return {.reason = reasonOr(u"its terminal can't be watched"_s)};

    if (m_line.text.isEmpty())
        return pressAlone(road);
    const Handover text = road.paste(m_line.text, [this] { return isReady(); });
    if (text.extent == Handover::Nothing)
        return {.reason = reasonOr(text.reason.isEmpty() ? u"its terminal can't be reached from here"_s : text.reason)};
    if (text.extent == Handover::All && waitUntilTaken(settlingTime))
        return submit(road);

    m_device.dropUnreadInput();
    // On the road of keys the terminal pastes by itself, and may be asking the user whether it should.
    const bool isAllGone = text.extent == Handover::All && road.kind() != Road::Keys && !m_device.wasRead();
    return {isAllGone ? NotSent : NotSubmitted, road.kind(),
            reasonOr(text.reason.isEmpty() ? u"it did not read the text"_s : text.reason)};
}

TerminalDelivery LineSender::pressAlone(TerminalRoad &road)
{
    const Handover key = road.press(m_line.end, [this] { return isReady(); });
    if (key.extent == Handover::Nothing)
        return {.reason = reasonOr(key.reason.isEmpty() ? u"its terminal can't be reached from here"_s : key.reason)};
    if (waitUntilTaken(0ms))
        return {Sent, road.kind()};
    m_device.dropUnreadInput();
    return {Unconfirmed, road.kind(), reasonOr(u"it did not read the key"_s)};
}

TerminalDelivery LineSender::submit(TerminalRoad &road)
{
    if (!isReady() || !m_mayPressReturn() || m_stop.stop_requested())
        return {NotSubmitted, road.kind(), reasonOr(u"Return was held back"_s)};

    const Handover enter = road.press(m_line.end, [this] { return isReady(); });
    if (enter.extent == Handover::Nothing)
        return {NotSubmitted, road.kind(),
                reasonOr(enter.reason.isEmpty() ? u"Return could not be sent"_s : enter.reason)};
    if (waitUntilTaken(0ms) && m_device.listening() == Listening::Yes)
        return {Sent, road.kind()};

    m_device.dropUnreadInput();
    const bool isGone = enter.extent == Handover::All && road.kind() != Road::Keys && !m_device.wasRead();
    return {isGone ? NotSubmitted : Unconfirmed, road.kind(), reasonOr(u"it did not read the Return"_s)};
}

bool LineSender::isReady()
{
    m_device.forgetReads();
    return m_device.listening() == Listening::Yes;
}

bool LineSender::waitUntilTaken(std::chrono::milliseconds settling)
{
    if (!holdsWithin(readingTime, [this] { return m_device.wasRead(); }))
        return false;
    std::this_thread::sleep_for(settling);
    // Empty twice in a row: the device holds 4 kB, and is empty for a moment before the next part of a long text comes
    // in.
    int timesEmpty = 0;
    return holdsWithin(readingTime, [&] {
        timesEmpty = m_device.hasUnreadInput() ? 0 : timesEmpty + 1;
        return timesEmpty == 2;
    });
}

QString LineSender::reasonOr(const QString &otherwise) const
{
    const Listening listening = m_device.listening();
    return listening == Listening::Yes ? otherwise : Cases::label(listening);
}
