/*
 * Prepares chat lines for the model's history: local words pass unchanged, and others are quoted
 * and fenced with their source.
 */
#include "Channels/ChatTurnOriginPolicy.h"

#include "Safety/UntrustedContent.h"

using namespace Qt::StringLiterals;

QString ChatTurnOrigins::quoteHistoryLines(const QString &text)
{
    // Backslashes are doubled first, or those put before ">" would be doubled too; the line marks
    // come last, or they would be escaped. "a>b" becomes "> a\>b".
    return "> "_L1 + QString(text).replace(u'\\', "\\\\"_L1).replace(u'>', "\\>"_L1).replace(u'\n', "\n> "_L1);
}

QString ChatTurnOrigins::fencedHistoryLine(const QString &text, ChatTurnOrigin origin, const QUuid &line)
{
    if (isLocal(origin))
        return text;
    const QString source = origin == ChatTurnOrigin::Remote ? u"chat:remote"_s
        : origin == ChatTurnOrigin::Injected                ? u"chat:injected"_s
                                                            : u"chat:unknown"_s;
    return UntrustedContent::fence(source, quoteHistoryLines(text), line.toString(QUuid::Id128));
}
