/*
 * Moves a mouth along two separate paths. Audio levels are smoothed into the opening of the jaw as
 * they arrive, while the text becomes a track of timed shapes that a delayed task steps through.
 * `prepareSpeech` must come before `beginPlayback`, which uses up the pending clip; `clear` ends
 * both paths and closes the mouth.
 */
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"

#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include <cmath>

using Shape = LiveLipSyncBridge::Shape;

static Clock::Duration fromSeconds(double seconds)
{
    return Clock::Duration(std::llround(seconds * 1000));
}

// Letters that aren't listed, such as most consonants, fall back to `Aa`.
static Shape charToShape(const QString &lower)
{
    using enum Shape;
    static constexpr std::pair<QStringView, Shape> shapes[] = {
        {u"aáàâäãåā", Aa}, {u"eéèêëēfv", Ee},   {u"iíìîïīyl", Ih},
        {u"oóòôöõōr", Oh}, {u"uúùûüūwbmp", Ou}, {u".,!?;:", Rest},
    };
    for (const auto &[letters, shape] : shapes) {
        if (letters.contains(lower))
            return shape;
    }
    return Aa;
}

LiveLipSyncBridge &LiveLipSyncBridge::shared()
{
    return Platform::current().shared<LiveLipSyncBridge>();
}

void LiveLipSyncBridge::pushAudioLevel(float level)
{
    // Exponents below 1 lift quiet speech, and the jaw opens faster than it closes. From rest, a
    // level of 0.1 gives a target of about 0.32, a smoothed jaw of 0.16 and an opening of 0.38.
    const float target = std::min(std::pow(std::max(level, 0.f), 0.55f) * 1.12f, 1.f);
    m_smoothJaw += (target - m_smoothJaw) * (m_smoothJaw < target ? 0.5f : 0.2f);
    // The smoothing only creeps towards 0, and a rest of 0.012 would still show as an opening of
    // about 0.07.
    if (m_smoothJaw < 0.012f && target < 0.01f)
        m_smoothJaw = 0;
    const float opening = std::min(std::pow(m_smoothJaw, 0.65f) * 1.25f, 1.f);
    if (SpeechLevelsStore::differs(opening, jaw(), 0.012f))
        setJaw(opening);
    Q_EMIT lipSyncPushed(level);
}

void LiveLipSyncBridge::prepareSpeech(const QString &text, double durationSec)
{
    clear();
    // A blank text leaves nothing pending, so `beginPlayback` then does nothing.
    if (const QString trimmed = text.trimmed(); !trimmed.isEmpty())
        m_pending = Clip{trimmed, std::clamp(durationSec, 0.35, 30.0)};
}

void LiveLipSyncBridge::beginPlayback(double audioLeadInSec)
{
    const std::optional<Clip> clip = std::exchange(m_pending, std::nullopt);
    if (!clip)
        return;
    Clock &clock = *Platform::current().clock;
    m_visemeTask.start(clock, fromSeconds(std::clamp(audioLeadInSec, 0.0, 0.15)), [this, &clock, clip = *clip] {
        Q_EMIT speechVisemesPushed(clip.text, clip.duration);
        // The track's time starts here, after the lead-in.
        stepTrack(buildKeys(clip.text, clip.duration), 0, clock.elapsed());
    });
}

void LiveLipSyncBridge::beginSpeech(const QString &text)
{
    // 100 characters are taken to last 4.5 s; 20 would come to 0.9 s and get the minimum of 1.2 s.
    prepareSpeech(text, std::max(double(Text::count(text)) * 0.045, 1.2));
    beginPlayback(0.05);
}

// Sets every shape that is due, then starts the task again for the next change. Times count from
// `start` rather than from the former key, so late wake-ups don't add up.
void LiveLipSyncBridge::stepTrack(QList<Key> keys, qsizetype next, Clock::Duration start)
{
    Clock &clock = *Platform::current().clock;
    for (; next < keys.size(); ++next) {
        const Key key = keys.at(next);
        if (key.shape == shape())
            continue;
        if (const auto toGo = start + fromSeconds(key.t) - clock.elapsed(); toGo.count() > 0)
            return m_visemeTask.start(clock, toGo, [this, keys, next, start] { stepTrack(keys, next, start); });
        setShape(key.shape);
    }
}

void LiveLipSyncBridge::clear(KeepPending keepPending)
{
    m_visemeTask.cancel();
    m_smoothJaw = 0;
    setJaw(0);
    if (shape() != Shape::Rest)
        setShape(Shape::Rest);
    if (keepPending == KeepPending::No)
        m_pending.reset();
    Q_EMIT speechVisemesCleared();
    Q_EMIT lipSyncPushed(0);
}

// Gives each character a weight and scales the sum to the duration. "a b" in 1 s weighs 1.15 +
// 0.35 + 0.55 = 2.05, so the keys are at 0, 0.56 and 0.73 s, with a closing `Rest` at 1 s.
QList<LiveLipSyncBridge::Key> LiveLipSyncBridge::buildKeys(const QString &text, double durationSec)
{
    QList<Key> keys;
    double weights = 0;
    for (const QString &character : Text::characters(text)) {
        const QString lower = character.toLower().normalized(QString::NormalizationForm_C);
        const bool isBlank = character.front().isSpace();
        keys << Key{weights, isBlank ? Shape::Rest : charToShape(lower)};
        weights += isBlank ? 0.35 : QStringView(u"aeiouy").contains(lower) ? 1.15 : 0.55;
    }
    for (Key &key : keys)
        key.t *= durationSec / weights;
    if (keys.isEmpty())
        keys << Key{0, Shape::Rest};
    return keys << Key{durationSec, Shape::Rest};
}

#include "moc_LiveLipSyncBridge.cpp"
