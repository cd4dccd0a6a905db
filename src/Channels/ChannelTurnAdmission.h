#pragma once

#include "Channels/ChatTurnOrigin.h"
#include "Platform/Result.h"

#include <QJsonObject>

/// Whether the sender of a channel's message may talk to the assistant at all.
namespace ChannelTurnAdmission {

/// The origin of the turn, or the reason of the rejection: "telegram-unauthorized", "missing-channel"…
using Decision = Result<ChatTurnOrigin, QString>;

Decision admit(const QJsonObject &body, const QString &telegramAllowlistRaw, const QString &imessageAllowlistRaw);

} // namespace ChannelTurnAdmission
