#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Platform/Expression.h"

#include <span>

using namespace Qt::StringLiterals;

// The longer ones first: "don't do it" is no "do it".
constexpr QStringView approvePhrases[] = {u"go ahead", u"go for it", u"of course", u"do it",   u"do that",  u"yes",
                                          u"yep",      u"yeah",      u"yup",       u"ok",      u"okay",     u"sure",
                                          u"confirm",  u"allow",     u"approve",   u"allowed", u"approved", u"ja"};
constexpr QStringView denyPhrases[] = {u"don't do it", u"don't do that", u"do not do it", u"do not do that", u"do not",
                                       u"don't",       u"dont",          u"never mind",   u"nevermind",      u"no",
                                       u"nope",        u"nah",           u"nein",         u"cancel",         u"stop",
                                       u"dismiss"};
constexpr QStringView courtesies[] = {u"thank you", u"please", u"thanks", u"tools", u"it",
                                      u"that",      u"this",   u"now",    u"bitte"};

static bool takeFirst(QStringView &words, std::span<const QStringView> phrases)
{
    for (const QStringView phrase : phrases) {
        if (words.startsWith(phrase) && (words.size() == phrase.size() || words[phrase.size()] == u' ')) {
            words = words.sliced(phrase.size()).trimmed();
            return true;
        }
    }
    return false;
}

IslandConfirmPolicy::Speech IslandConfirmPolicy::speechDecision(const QString &text)
{
    static const Expression gap(uR"([^\p{L}\p{N}']+)");
    const QString said = text.toLower().replace(u'’', u'\'').replace(gap, u" "_s).trimmed();
    bool approves = false, denies = false;
    for (QStringView rest = said; !rest.isEmpty();) {
        if (takeFirst(rest, denyPhrases))
            denies = true;
        else if (takeFirst(rest, approvePhrases))
            approves = true;
        else if (!takeFirst(rest, courtesies))
            return Speech::None; // "yes, but only in lantern" is for the brain
    }
    return denies ? Speech::Deny : approves ? Speech::Approve : Speech::None;
}

QString IslandConfirmPolicy::statusLine(const QString &detail, const QString &reason, std::chrono::seconds remaining)
{
    const QString line = (detail.isEmpty() ? reason : detail) + u" · stays until you choose"_s;
    return remaining.count() < 1 ? line : line + u" · %1s"_s.arg(remaining.count());
}
