#pragma once

#include <QObject>

namespace ChatTurnOrigins {
Q_NAMESPACE

/// Where the words of a turn came from. Lines that the program writes itself are `Unknown`.
enum class ChatTurnOrigin { LocalTyping, LocalVoice, OnDeviceCard, Remote, Injected, Unknown };
Q_ENUM_NS(ChatTurnOrigin)

} // namespace ChatTurnOrigins

using ChatTurnOrigins::ChatTurnOrigin;
