/*
 * Reads the voice settings whose stored text can't be taken as it stands: retired engines, a
 * retired phrase list, unknown voices. The readers map such a value to a current one and leave the
 * store alone; only VoiceSetting::set and the one-time move to Parakeet write. Phrase lists are
 * parsed and compared through WakePhraseUtil, then kept longest first.
 */
#include "Settings/VoiceSettings.h"

#include "Platform/Text.h"
#include "Settings/WakePhraseUtil.h"

#include <QSet>

using namespace Qt::StringLiterals;

namespace BrillhavenSettings {

static constexpr QStringView defaultSleepPhrases =
    u"stop, never mind, nevermind, goodbye, good bye, cancel, that's all, thats all, thank you, thanks vessel, "
    u"thanks vessa, that's enough, thats enough, that is enough, stop listening, stop talking, go to sleep, we're "
    u"done, we are done, i'm done, im done, hang up, end call";
// Compared as a whole with the stored text, so it has to stay exactly as it is.
static constexpr QStringView retiredSleepPhrases = u"thank you, thanks vessel, goodbye, that's all, stop listening";

// Looks at the raw text first, because neither retired name is among the cases of STTEngine. This
// hides the base operator and does not override it.
STTEngine RecognizerSetting::operator()() const
{
    const QString stored = TextSetting{key}();
    return stored == "auto"_L1 || stored == "super_whisper"_L1 ? STTEngine::Apple : ChoiceSetting::operator()();
}

RivuderoEngine rivuderoEngine()
{
    constexpr ChoiceSetting<RivuderoEngine> stored{u"brillhaven.rivuderoEngine", RivuderoEngine::MeadowStyle};
    return isLocalPTT(stored()) ? RivuderoEngine::MeadowStyle : RivuderoEngine::RealtimeS2S;
}

void applyRivuderoParakeetDefaultIfNeeded()
{
    constexpr QStringView marker = u"brillhaven.fmNotch1RivuderoParakeet";
    if (liveStore().value(marker))
        return;
    // Set before the check, so that someone who chooses Apple later keeps it.
    persist(true, marker);
    // Read through RecognizerSetting, so a stored "auto" or "super_whisper" counts as Apple and is
    // moved too.
    if (sttEngine() == STTEngine::Apple)
        sttEngine.set(STTEngine::Parakeet);
}

QStringList realtimeVoices()
{
    return {u"marin"_s, u"cedar"_s,   u"alloy"_s, u"ash"_s,   u"ballad"_s, u"coral"_s, u"echo"_s,
            u"sage"_s,  u"shimmer"_s, u"verse"_s, u"fable"_s, u"onyx"_s,   u"nova"_s};
}

QString VoiceSetting::operator()() const
{
    const QString stored = TextSetting{key}();
    // A stored "Nova" reads as "nova" for animeOpenAIVoice, but as "marin" for realtimeVoice,
    // which compares case.
    return realtimeVoices().contains(stored, whenRead) ? stored.toLower() : byDefault.toString();
}

void VoiceSetting::set(const QString &voice) const
{
    const QString name = voice.toLower();
    persist(realtimeVoices().contains(name) ? name : byDefault.toString(), key);
}

static bool isLonger(const QString &one, const QString &other)
{
    return Text::count(one) > Text::count(other);
}

// Compares normal forms but keeps the first spelling: of "hey vessa" and "hey vessel" only the
// earlier stays.
static QStringList distinctLongestFirst(const QStringList &phrases)
{
    QStringList kept;
    QSet<QString> forms;
    for (const QString &phrase : phrases) {
        const QString form = WakePhraseUtil::normalize(phrase);
        if (form.isEmpty() || forms.contains(form))
            continue;
        forms << form;
        // Equal lengths go behind those already there, so the earlier phrase stays first.
        kept.insert(std::upper_bound(kept.cbegin(), kept.cend(), phrase, isLonger), phrase);
    }
    return kept;
}

QString sleepPhrasesRaw()
{
    constexpr TextSetting stored{u"brillhaven.sleepPhrases", defaultSleepPhrases, Trim::OnRead};
    const QString phrases = stored();
    return phrases == retiredSleepPhrases ? defaultSleepPhrases.toString() : phrases;
}

QStringList wakePhrases()
{
    return distinctLongestFirst(QStringList(wakePhrase()) + WakePhraseUtil::parsePhraseList(wakePhrasesRaw()));
}

QStringList sleepPhrases()
{
    return distinctLongestFirst(WakePhraseUtil::parsePhraseList(sleepPhrasesRaw())
                                + WakePhraseUtil::parsePhraseList(defaultSleepPhrases.toString()));
}

} // namespace BrillhavenSettings
