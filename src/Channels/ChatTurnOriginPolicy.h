#pragma once

#include "Channels/ChatTurnOrigin.h"

#include <QUuid>

#include <optional>

class QJsonObject;

namespace ChatTurnOrigins {

/// Typed, spoken or tapped on this machine. Only such words can approve, and only they go unfenced.
constexpr bool isLocal(ChatTurnOrigin origin)
{
    using enum ChatTurnOrigin;
    return origin == LocalTyping || origin == LocalVoice || origin == OnDeviceCard;
}

/// Gets only the read-only tools. An injected turn is neither this nor local.
constexpr bool isRemoteRestricted(ChatTurnOrigin origin)
{
    return origin == ChatTurnOrigin::Remote || origin == ChatTurnOrigin::Unknown;
}

/// Whatever a caller of the API claims about itself, it is remote.
constexpr ChatTurnOrigin forAutomationRequest(const QJsonObject & /*body*/)
{
    return ChatTurnOrigin::Remote;
}

QString quoteHistoryLines(const QString &text);
/// A chat line as the brain gets it back. With its id, a line always gives the same text.
QString fencedHistoryLine(const QString &text, ChatTurnOrigin origin, const QUuid &line = QUuid::createUuid());

} // namespace ChatTurnOrigins
