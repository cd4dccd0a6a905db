#pragma once

#include "Platform/Linux/Terminals/TerminalDevice.h"
#include "Platform/Linux/Terminals/TerminalRoad.h"

/// Sends one line to one process. Return follows only when the text has been read and the process still listens: had
/// the process ended meanwhile, the shell would run the text. Waits, so never on the main thread.
class LineSender
{
public:
    struct Line
    {
        QByteArray text; ///< empty: only the key is pressed
        TerminalKey end = TerminalKey::Return;
    };

    LineSender(const TerminalSeat &seat, Line line, std::function<bool()> mayPressReturn, std::stop_token stop);

    /// If the road is closed, the answer is `NotSent` with no road, and another road may be tried.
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
