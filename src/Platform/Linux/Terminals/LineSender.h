#pragma once

#include "Platform/Linux/Terminals/TerminalDevice.h"
#include "Platform/Linux/Terminals/TerminalRoad.h"

/// Sends one line to one process. Return follows only when the text has been read and the process still listens: had it
/// ended meanwhile, the shell would run the rest. It waits: never on the main thread.
class LineSender
{
public:
    struct Line
    {
        QByteArray text; ///< empty: the key alone
        TerminalKey end = TerminalKey::Return;
    };

    LineSender(const TerminalSeat &seat, Line line, std::function<bool()> mayPressReturn, std::stop_token stop);

    /// Another road may be tried after one that was closed: that answers `NotSent` with no road.
    TerminalDelivery sendBy(TerminalRoad &road);

private:
    bool isReady();
    bool waitUntilTaken(std::chrono::milliseconds settling);
    TerminalDelivery pressAlone(TerminalRoad &road);
    TerminalDelivery submit(TerminalRoad &road);
    QString reasonOr(const QString &otherwise) const;

    TerminalDevice m_device;
    const bool m_isWatching;
    const Line m_line;
    const std::function<bool()> m_mayPressReturn;
    const std::stop_token m_stop;
};
