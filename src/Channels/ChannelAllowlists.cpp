/*
 * Reads the allowlists as the user typed them and sorts senders by what may be compared with them.
 * Both `parseAllowlist` functions build on `AllowlistTokens::split`, but treat "*" differently:
 * the Telegram one returns a set that admits nobody, the iMessage one merely leaves the token out.
 * Whoever uses the latter has to look for "*" in the raw list.
 */
#include "Channels/ChannelAllowlists.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr qint64 refuseAll = std::numeric_limits<qint64>::min();

QStringList AllowlistTokens::split(const QString &raw)
{
    QStringList tokens;
    // A carriage return is not replaced here, but `trimmed` takes it off the end of its piece. The
    // empty pieces that "a, b" yields are dropped.
    for (const QString &piece :
         QString(raw).replace(u',', u' ').replace(u'\n', u' ').replace(u'\t', u' ').split(u' ')) {
        if (const QString token = piece.trimmed(); !token.isEmpty())
            tokens << token;
    }
    return tokens;
}

QSet<qint64> TelegramChannelPolicy::parseAllowlist(const QString &raw)
{
    QSet<qint64> ids;
    for (const QString &token : AllowlistTokens::split(raw)) {
        // One "*" outweighs the ids around it: "12 * 34" gives only the mark `refuseAll`, on which
        // `isChatAllowed` turns everyone away.
        if (token == "*"_L1)
            return {refuseAll};
        if (const auto id = Text::toWholeNumber(token))
            ids << *id;
    }
    return ids;
}

bool TelegramChannelPolicy::isChatAllowed(qint64 chatId, const QSet<qint64> &allowlist)
{
    return !allowlist.contains(refuseAll) && allowlist.contains(chatId);
}

bool TelegramChannelPolicy::isPairingMode(const QString &raw)
{
    // `all_of` is true for an empty list, so a blank setting means pairing too. "pair; autopair"
    // also does, while "pair 12" does not.
    return std::ranges::all_of(AllowlistTokens::split(raw.toLower().replace(u';', u' ')),
                               [](const QString &token) { return Text::isAmong(token, {u"pair", u"autopair"}); });
}

ImessageChannelPolicy::HandleClass ImessageChannelPolicy::classifyHandle(const QString &raw)
{
    constexpr auto directPrefix = "imessage;-;"_L1;
    // The prefix goes first, so that "iMessage;-;Name" and "name" give the same handle, "name",
    // and an entry matches either form.
    QString handle = raw.trimmed().toLower();
    if (handle.startsWith(directPrefix))
        handle = handle.sliced(directPrefix.size()).trimmed();
    if (handle.isEmpty())
        return {HandleClass::Empty};
    if (Text::startsWithAny(handle, {u"sms;", u"rcs;"}) || handle.contains("sms;-;"_L1))
        return {HandleClass::SmsOrRcs};
    if (Text::startsWithAny(handle, {u"chat", u"any;-;"}) || handle.contains(";+;"_L1))
        return {HandleClass::Group};
    return {HandleClass::Direct, handle};
}

QSet<QString> ImessageChannelPolicy::parseAllowlist(const QString &raw)
{
    QSet<QString> handles;
    for (const QString &token : AllowlistTokens::split(raw)) {
        // `classifyHandle` would take "*" for a direct handle, so it is excluded by name.
        if (const HandleClass entry = classifyHandle(token); token != "*"_L1 && entry.kind == HandleClass::Direct)
            handles << entry.handle;
    }
    return handles;
}

bool ImessageChannelPolicy::serviceIsIMessage(const QString &service)
{
    return service.trimmed().toLower() == "imessage"_L1;
}

bool ImessageChannelPolicy::isDirectChat(const QString &chatKind)
{
    return chatKind.trimmed().toLower() == "dm"_L1;
}
