/*
 * Recognizes English speech in two ways, both with a decoder that is loaded for the occasion and
 * freed afterwards. `recognize` cuts a finished recording into utterances, decodes them in turn
 * and joins their words. `listen` starts a thread that takes samples from a `Feed`, to which the
 * returned `SphinxRecognition` appends, and reports the text whenever it changes. The two sides
 * share the feed and its lock, and clearing `onText` is the sign to end.
 */
#include "Platform/Linux/Sound/SphinxSpeech.h"

#include "Platform/Linux/Sound/SphinxDecoder.h"

#include <QLocale>

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <numeric>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

constexpr size_t second = SystemSpeech::sampleRate;

bool isEnglish(const QString &locale)
{
    // Only the part before the first hyphen counts: `en`, `en-US` and `EN-gb` pass, `en_US`
    // doesn't.
    return locale.section(u'-', 0, 0).compare("en"_L1, Qt::CaseInsensitive) == 0;
}

/// The decoder can't be stopped within an utterance, so a long recording is cut at its quietest moments.
size_t lengthOfFirstUtterance(std::span<const float> samples)
{
    constexpr size_t moment = second / 10, shortest = 10 * second, longest = 15 * second;
    // A rest of up to 15 s stays whole. The result is above zero for any sound, so the loop in
    // `recognize` always gets on.
    if (samples.size() <= longest)
        return samples.size();
    const auto energyAt = [samples](size_t start) {
        const auto part = samples.subspan(start, moment);
        return std::inner_product(part.begin(), part.end(), part.begin(), 0.f);
    };
    size_t quietest = shortest;
    for (size_t start = shortest; start + moment <= longest; start += moment) {
        if (energyAt(start) < energyAt(quietest))
            quietest = start;
    }
    // The cut falls in the middle of the quietest tenth of a second. If that starts at 12.3 s, the
    // utterance ends at 12.35 s. Among equals the earliest wins.
    return quietest + moment / 2;
}

/// Hands samples from `SphinxRecognition` to the thread that decodes them, which may end a moment later than that
/// object.
struct Feed
{
    // Guards both the samples and `onText`.
    std::mutex lock;
    std::condition_variable changed;
    std::vector<float> samples;
    std::function<void(const QString &)> onText; ///< none once the recognition has ended

    /// Empty at the end.
    std::vector<float> next()
    {
        std::unique_lock locked(lock);
        changed.wait(locked, [this] { return !onText || samples.size() >= second / 10; });
        if (!onText)
            return {};
        // Takes at most a second at a time, so that the end is noticed between pieces even if much
        // sound has piled up during loading.
        const auto end = samples.begin() + std::ptrdiff_t(std::min(samples.size(), second));
        std::vector<float> piece(samples.begin(), end);
        samples.erase(samples.begin(), end);
        return piece;
    }

    void decode()
    {
        std::vector<float> piece = next(); // waits for sound, so that a mere tap of the key loads nothing
        const auto decoder = piece.empty() ? nullptr : SphinxDecoder::load();
        for (QString told; decoder && !piece.empty(); piece = next()) {
            const QString text = decoder->hear(piece);
            const std::scoped_lock locked(lock);
            // Told under the lock, so the recognition's destructor waits for a call underway and
            // none comes after it. For the same reason `onText` must neither append samples nor
            // destroy the recognition, which would wait for this lock forever.
            if (onText && std::exchange(told, text) != text)
                onText(text);
        }
    }
};

class SphinxRecognition : public LiveRecognition
{
public:
    explicit SphinxRecognition(std::shared_ptr<Feed> feed) : m_feed(std::move(feed)) {}

    ~SphinxRecognition() override
    {
        const std::scoped_lock locked(m_feed->lock);
        // Sound that wasn't decoded yet is dropped, as `next` looks at this first.
        m_feed->onText = nullptr;
        m_feed->changed.notify_one();
    }

    void append(std::span<const float> samples) override
    {
        const std::scoped_lock locked(m_feed->lock);
        m_feed->samples.insert(m_feed->samples.end(), samples.begin(), samples.end());
        m_feed->changed.notify_one();
    }

private:
    std::shared_ptr<Feed> m_feed;
};

} // namespace

bool SphinxSpeech::canRecognize(const QString &locale) const
{
    return isEnglish(locale) && SphinxDecoder::isInstalled();
}

QString SphinxSpeech::defaultLocale() const
{
    const QLocale locale = QLocale::system();
    // The C locale names no language, so it stands for American English. Others change their form
    // only, as `de_DE` to `de-DE`.
    return locale.language() == QLocale::C ? u"en-US"_s : locale.name().replace(u'_', u'-');
}

Result<QString, SystemSpeech::Failure> SphinxSpeech::recognize(std::span<const float> samples, const QString &locale,
                                                               const QStringList &, std::stop_token stop)
{
    const auto decoder = isEnglish(locale) ? SphinxDecoder::load() : nullptr;
    if (!decoder)
        return Failure{u"The system's speech model could not be loaded"_s};
    QStringList utterances;
    while (!samples.empty()) {
        // Asked only between utterances, so a cancellation may have to wait until up to 15 s of
        // sound are decoded.
        if (stop.stop_requested())
            return Failure{u"Cancelled"_s};
        const size_t length = lengthOfFirstUtterance(samples);
        utterances << decoder->decode(samples.first(length));
        samples = samples.subspan(length);
    }
    return utterances.join(u' ').simplified();
}

std::unique_ptr<LiveRecognition> SphinxSpeech::listen(const QStringList &locales,
                                                      std::function<void(const QString &)> onText)
{
    // One English locale among several is enough. Whether the model loads shows only later on the
    // thread, and if it doesn't, no text comes.
    if (std::ranges::none_of(locales, isEnglish))
        return nullptr;
    const auto feed = std::make_shared<Feed>();
    feed->onText = std::move(onText);
    // The pool waits for its threads when destroyed, so recognitions must end before this object
    // does.
    m_listeners.start([feed] { feed->decode(); });
    return std::make_unique<SphinxRecognition>(feed);
}
