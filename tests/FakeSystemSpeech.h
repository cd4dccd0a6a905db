/*
 * Returns a text set by the test for any recording, whatever its samples, and lets the test speak
 * the partial results of a live recognition itself through the callback it keeps.
 */
#pragma once

#include "Platform/Facilities/SystemSpeech.h"

/// A recognizer for English that hears `text` in every recording.
class FakeSystemSpeech : public SystemSpeech
{
public:
    QString text;
    QString systemLocale = QStringLiteral("en-US");
    // Empty before the first listen(), and replaced by each later one.
    std::function<void(const QString &)> sayPartial; ///< of the last live recognition
    // Adds up over all live recognitions: two appends of 160 samples make 320, and a new listen()
    // doesn't reset it.
    size_t liveSamples = 0;

    // A prefix test, so "en-GB" passes as well as "en".
    bool canRecognize(const QString &locale) const override { return locale.startsWith(QLatin1String("en")); }
    QString defaultLocale() const override { return systemLocale; }
    Result<QString, Failure> recognize(std::span<const float>, const QString &, const QStringList &, std::stop_token) override
    {
        return text;
    }
    std::unique_ptr<LiveRecognition> listen(const QStringList &, std::function<void(const QString &)> onText) override
    {
        sayPartial = std::move(onText);
        return std::make_unique<Live>(liveSamples);
    }

private:
    struct Live : LiveRecognition
    {
        explicit Live(size_t &count) : count(count) {}
        void append(std::span<const float> samples) override { count += samples.size(); }
        // Refers to the counter in the fake, which must therefore outlive the recognition.
        size_t &count;
    };
};
