/*
 * Builds the JavaScript text that the pool hands to a page; nothing is run here. Nearly all of it
 * goes through one helper that tests for the function on `window` before calling it. Numbers are
 * written with fixed decimals, and free text is quoted or escaped before it is put into a script,
 * whereas JSON is inserted as it stands and must already be valid.
 */
#include "Companion/Avatars/AvatarScripts.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

static QString call(QStringView function, const QString &arguments = {})
{
    // "Wake" gives "window.brillhavenWake && window.brillhavenWake();". Both values go into one
    // arg() call, so a "%1" inside the arguments is not replaced in turn.
    return u"window.brillhaven%1 && window.brillhaven%1(%2);"_s.arg(function, arguments);
}

static QString number(double value)
{
    return QString::number(value, 'f', 3);
}

static QString quotedName(QString name)
{
    // Quotes are dropped, not escaped: "O'Neil" becomes 'ONeil'.
    return u'\'' + name.remove(u'\'') + u'\'';
}

namespace AvatarScripts {

QString setState(const QString &json)
{
    return call(u"SetState", json);
}

QString pendingState(const QString &json)
{
    // The state is stored on `window` first, so it stays there even if the page has not defined
    // SetState yet and the call is skipped.
    return u"window.__brillhavenPendingState = %1; %2"_s.arg(json, setState(json));
}

QString setFraming(const AvatarFraming &framing)
{
    // The names bind by position and must follow the order of the fields in AvatarFraming.
    const auto [zoom, offsetX, offsetY, yaw, pitch, roll, compact] = framing;
    return call(u"SetFraming",
                u"{zoom:%1,offsetX:%2,offsetY:%3,yaw:%4,pitch:%5,roll:%6,compact:%7}"_s.arg(
                    number(zoom), number(offsetX), number(offsetY), number(yaw), number(pitch), number(roll),
                    compact ? "true"_L1 : "false"_L1));
}

QString setLipSync(double level)
{
    return call(u"SetLipSync", number(level));
}

QString setLook(double nx, double ny)
{
    return call(u"SetLook", u"{nx:%1,ny:%2}"_s.arg(number(nx), number(ny)));
}

QString speakVisemes(QString text, double seconds)
{
    constexpr double shortest = 0.35;
    constexpr double longest = 30;
    // Backslashes come first; otherwise the one added before a quote would be doubled, and the
    // quote would end the string. Line breaks can't stand in a quoted literal, so they become
    // spaces.
    text.replace(u'\\', "\\\\"_L1).replace(u'\'', "\\'"_L1).replace(u'\n', u' ').replace(u'\r', u' ');
    // std::clamp would let NaN through, so it is caught before: NaN gives 30 seconds, 0.1 gives
    // 0.35.
    const double duration = std::isnan(seconds) ? longest : std::clamp(seconds, shortest, longest);
    return call(u"SpeakVisemes", u"'%1', %2"_s.arg(text, number(duration)));
}

QString clearVisemes()
{
    return call(u"ClearVisemes");
}

QString setEmotion(const QString &name, int holdMs)
{
    return call(u"SetEmotion", u"%1, {holdMs: %2}"_s.arg(quotedName(name), QString::number(holdMs)));
}

QString playAnim(const QString &name)
{
    return call(u"PlayAnim", quotedName(name));
}

QString lockLookToUser(qint64 milliseconds)
{
    return call(u"LockLookToUser", QString::number(milliseconds));
}

QString unlockLook()
{
    return call(u"UnlockLook");
}

QString wake()
{
    return call(u"Wake");
}

QString suspend()
{
    // The flag is set outside the guarded call, so it holds even when Suspend is not defined yet.
    // resume() clears it in the same way.
    return "window.__brillhavenSuspended = true; "_L1 + call(u"Suspend");
}

QString resume()
{
    return "window.__brillhavenSuspended = false; "_L1 + call(u"Resume");
}

QString dropUserModels()
{
    return call(u"DropUserModels");
}

QString preloadModels()
{
    return call(u"PreloadModels");
}

} // namespace AvatarScripts
