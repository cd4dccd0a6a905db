#include "Voice/Talk/SleepCommandPolicy.h"

#include "Platform/Text.h"
#include "Settings/WakePhraseUtil.h"

/// Everyday words, which are a command only if nothing else was said.
static constexpr QStringView strictWholeUtterance[] = {u"stop", u"cancel", u"bye"};

std::optional<SleepCommandPolicy::Decision> SleepCommandPolicy::evaluate(const QString &text,
                                                                         const QStringList &phrases, bool voiceLive,
                                                                         const QDateTime &sleepArmedAfter,
                                                                         const QDateTime &now)
{
    using WakePhraseUtil::normalize;
    if (!voiceLive || (sleepArmedAfter.isValid() && now < sleepArmedAfter))
        return std::nullopt;
    const QString raw = text.trimmed();
    const QString heard = normalize(raw);
    if (heard.isEmpty())
        return std::nullopt;

    if (const auto match = WakePhraseUtil::sleepMatch(raw, phrases)) {
        const QString phrase = normalize(*match);
        if (Text::isAmong(phrase, strictWholeUtterance) && phrase != heard)
            return std::nullopt;
        return Decision{*match, raw};
    }
    if (Text::isLongerThan(heard, 3) && std::ranges::find(phrases, heard, normalize) != phrases.end())
        return Decision{heard, raw};
    return std::nullopt;
}
