/*
 * Decides from the JSON body of a message and the raw allowlists whether its sender is admitted.
 * `admit` picks the check by the channel's name, regardless of case. An admitted turn has the
 * origin `Remote`, and a rejected one carries its reason as text. The lists are parsed anew at
 * each call, so no state is kept here.
 */
#include "Channels/ChannelTurnAdmission.h"

#include "Channels/ChannelAllowlists.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

using ChannelTurnAdmission::Decision;

static Decision admitTelegram(const QString &from, const QString &allowlistRaw)
{
    using namespace TelegramChannelPolicy;
    // A sender that is not a whole number is rejected before any list is consulted.
    const auto sender = Text::toWholeNumber(from.trimmed());
    if (!sender || !isChatAllowed(*sender, parseAllowlist(allowlistRaw)))
        return u"telegram-unauthorized"_s;
    return ChatTurnOrigin::Remote;
}

static Decision admitImessage(const QJsonObject &body, const QString &allowlistRaw)
{
    using namespace ImessageChannelPolicy;
    const HandleClass sender = classifyHandle(body["from"_L1].toString());
    // A missing service or chat kind reads as an empty string and so fails, whereas a missing
    // "downgraded" reads as false.
    const bool isDirectImessage = !body["downgraded"_L1].toBool() && serviceIsIMessage(body["service"_L1].toString())
        && isDirectChat(body["chatKind"_L1].toString()) && sender.kind == HandleClass::Direct;
    // `parseAllowlist` drops "*" and keeps the rest, so "* name" would still admit "name" without
    // the test on the raw tokens.
    const bool isListed =
        !AllowlistTokens::split(allowlistRaw).contains("*"_L1) && parseAllowlist(allowlistRaw).contains(sender.handle);
    if (!isDirectImessage || !isListed)
        return u"imessage-unauthorized"_s;
    return ChatTurnOrigin::Remote;
}

Decision ChannelTurnAdmission::admit(const QJsonObject &body, const QString &telegramAllowlistRaw,
                                     const QString &imessageAllowlistRaw)
{
    const QString channel = body["channel"_L1].toString().trimmed().toLower();
    if (channel == "telegram"_L1)
        return admitTelegram(body["from"_L1].toString(), telegramAllowlistRaw);
    if (channel == "imessage"_L1)
        return admitImessage(body, imessageAllowlistRaw);
    return channel.isEmpty() ? u"missing-channel"_s : u"unknown-channel"_s;
}
