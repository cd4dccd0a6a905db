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
        QString reason = {}; ///< empty if the road is simply closed
    };
    /// Asked at the last moment before text goes out.
    using IsReady = std::function<bool()>;

    virtual ~TerminalRoad() = default;

    virtual TerminalDelivery::Road kind() const = 0;
    virtual Handover paste(const QByteArray &text, const IsReady &isReady) = 0;
    /// The key may follow a text, or come alone.
    virtual Handover press(TerminalKey key, const IsReady &isReady) = 0;

protected:
    static QByteArray bytesOf(TerminalKey key)
    {
        switch (key) {
        case TerminalKey::Return: return "\r";
        case TerminalKey::AltReturn: return "\x1b[13;3u"; // the older "\x1b\r" could be taken for Escape and Return
        case TerminalKey::Escape: return "\x1b";
        case TerminalKey::ControlS: return "\x13";
        }
        Q_UNREACHABLE();
    }
};
