#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr QStringView approvePhrases[] = {
    u"yes",      u"yep",     u"yeah",  u"yup",     u"ok",          u"okay",          u"sure",      u"do it",
    u"go ahead", u"confirm", u"allow", u"approve", u"allow tools", u"approve tools", u"yes allow", u"yes please"};
constexpr QStringView denyPhrases[] = {u"no",   u"nope", u"nah",        u"cancel",    u"don't",
                                       u"dont", u"stop", u"never mind", u"nevermind", u"dismiss"};

IslandConfirmPolicy::Speech IslandConfirmPolicy::speechDecision(const QString &text)
{
    const QString lower = text.toLower();
    QStringView answer = QStringView(lower).trimmed();
    while (!answer.isEmpty() && answer.front().isPunct())
        answer = answer.sliced(1);
    while (!answer.isEmpty() && answer.back().isPunct())
        answer.chop(1);
    if (Text::isAmong(answer, approvePhrases))
        return Speech::Approve;
    return Text::isAmong(answer, denyPhrases) ? Speech::Deny : Speech::None;
}

QString IslandConfirmPolicy::statusLine(const QString &detail, const QString &reason, std::chrono::seconds remaining)
{
    const QString line = (detail.isEmpty() ? reason : detail) + u" · stays until you choose"_s;
    return remaining.count() < 1 ? line : line + u" · %1s"_s.arg(remaining.count());
}
