/*
 * Decides whether an utterance is a goodbye that ends the talk. `evaluate` first rules out a
 * session that is not live or not yet armed, then looks for a sleep phrase within the text. An
 * everyday word must be the whole request, while other phrases may have small talk around them,
 * which `isOnlyAFarewell` checks.
 */
#include "Voice/Talk/SleepCommandPolicy.h"

#include "Platform/Text.h"
#include "Settings/WakePhrasePolicy.h"
#include "Settings/WakePhraseUtil.h"
#include "Language/Utterance.h"

using namespace Qt::StringLiterals;

/// Everyday words, which are a command only if nothing else was said.
static constexpr QStringView strictWholeUtterance[] = {u"stop", u"cancel", u"bye"};

/// "Okay, thanks a lot, that's all for today", but not "What time is it in Rome? Thank you."
static bool isOnlyAFarewell(QString heard, const QStringList &phrases)
{
    // The final star accepts any run of these fillers, also none. One other word, such as "rome",
    // makes the whole match fail.
    static const Phrase around =
        u"(ok|okay|alright|all right|and|well|so|then|now|oh|yeah|good|great|perfect|cool|nice|awesome|for (now|today|tonight)"
        "|for ([all] (your|the|that) help|everything)|very much|so much|a lot|a bunch|everyone|my friend|vessel|ilvane"
        "|that (was|is) [very|really|so] (useful|helpful|great|good|perfect|nice|it|all i needed) [to me]"
        "|i think|i guess|really|here|see you [later|soon|tomorrow]|talk to you (later|soon|tomorrow)|until tomorrow"
        "|have a (good|nice|great) (one|day|evening|night|weekend)|sleep well)*";
    QStringList forms;
    for (const QString &phrase : WakePhraseUtil::builtInSleepPhrases() + phrases)
        forms << WakePhraseUtil::normalize(phrase);
    // The added spaces let a phrase match as whole words at either end too: "bye" is found in "
    // bye " but not in " goodbye ".
    heard = u' ' + heard + u' ';
    // If a short phrase went first, it could cut up a longer one that contains it and leave words
    // that are no filler.
    for (const QString &form : WakePhrasePolicy::longestFirst(forms)) {
        if (!form.isEmpty())
            heard.replace(u' ' + form + u' ', u" "_s);
    }
    return bool(around.whole(heard));
}

std::optional<SleepCommandPolicy::Decision> SleepCommandPolicy::evaluate(const QString &text,
                                                                         const QStringList &phrases, bool voiceLive,
                                                                         const QDateTime &sleepArmedAfter,
                                                                         const QDateTime &now,
                                                                         const QString &assistantName)
{
    using WakePhraseUtil::normalize;
    // An invalid `sleepArmedAfter` means no delay, and at exactly that time the command already
    // counts.
    if (!voiceLive || (sleepArmedAfter.isValid() && now < sleepArmedAfter))
        return std::nullopt;
    const QString raw = text.trimmed();
    const QString heard = normalize(Utterance(raw, assistantName).request());
    if (heard.isEmpty())
        return std::nullopt;

    if (const auto match = WakePhraseUtil::sleepMatch(raw, phrases)) {
        const QString phrase = normalize(*match);
        // "Stop" ends the talk, "stop the music" doesn't, since the phrase "stop" is not all that
        // was heard.
        const bool isMeant =
            Text::isAmong(phrase, strictWholeUtterance) ? phrase == heard : isOnlyAFarewell(heard, phrases);
        return isMeant ? std::optional(Decision{*match, raw}) : std::nullopt;
    }
    // Reached only if `sleepMatch` found nothing. Each configured phrase is normalized for the
    // comparison, as `heard` already is.
    if (Text::isLongerThan(heard, 3) && std::ranges::find(phrases, heard, normalize) != phrases.end())
        return Decision{heard, raw};
    return std::nullopt;
}
