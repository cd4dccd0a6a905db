#pragma once

#include "Platform/Facilities/Terminals.h"

/// One way to put text into a terminal as if it were pasted there.
class TerminalRoad
{
public:
    struct Handover
    {
        enum Extent { Nothing, Unknown, All };
        Extent extent = Nothing;
        QString reason = {}; ///< if there is more to say than that the road is closed
    };
    /// Asked at the last moment before text goes out.
    using IsReady = std::function<bool()>;

    virtual ~TerminalRoad() = default;

    virtual TerminalDelivery::Road kind() const = 0;
    virtual Handover paste(const QByteArray &text, const IsReady &isReady) = 0;
    virtual Handover press(LineEnd end, const IsReady &isReady) = 0;

protected:
    /// In the newer way of writing keys, which no agent takes for Escape and Return.
    static QByteArray bytesOf(LineEnd end) { return end == LineEnd::Return ? "\r" : "\x1b[13;3u"; }
};
