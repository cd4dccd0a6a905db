/*
 * Stands in for audio input: opening hands out an input that owns its request, and the fake keeps
 * only weak references to these. Samples and a disconnection reach the callbacks of each input
 * that still exists, directly within the test's call. Destroying an input is thus all it takes to
 * stop hearing.
 */
#pragma once

#include "Platform/Facilities/Microphone.h"

#include <cmath>
#include <optional>
#include <vector>

/// A microphone that hears what the test says. Levels and other callbacks of its users follow through the event loop.
class FakeMicrophone : public Microphone
{
public:
    double sampleRate = 16000;
    std::optional<MicrophoneError> failure;
    int openings = 0;
    int modePickers = 0;
    std::optional<bool> isInCall = false;

    bool isOpen() const { return !open().isEmpty(); }
    void hear(const std::vector<float> &samples)
    {
        // The list holds shared pointers, so a callback may destroy its own input without freeing
        // the request it runs from.
        for (const auto &request : open())
            request->onSamples(samples);
    }
    void hearTone(double seconds, float peak = 0.5)
    {
        // Half a second at 16000 gives 8000 samples; the cosine starts at its crest, so the very
        // first sample already has the full peak.
        std::vector<float> samples(std::lround(seconds * sampleRate));
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] = peak * float(std::cos(2 * M_PI * 440 * double(i) / sampleRate));
        hear(samples);
    }
    void unplug()
    {
        for (const auto &request : open())
            request->onLost(QStringLiteral("The microphone was disconnected"));
    }

    Opened open(Request request) override
    {
        // A refused opening isn't counted and leaves no request behind.
        if (failure)
            return *failure;
        ++openings;
        auto input = std::make_unique<Input>();
        // The rate is copied, so a later change of sampleRate affects only inputs opened
        // afterwards.
        input->rate = sampleRate;
        m_requests << (input->request = std::make_shared<Request>(std::move(request)));
        return std::unique_ptr<AudioInput>(std::move(input));
    }
    bool isKnownToBeAbsent() const override { return failure && failure->kind == MicrophoneError::NoDevice; }
    QCoro::Task<std::optional<bool>> isHeardElsewhere(std::stop_token /*stop*/) override { co_return isInCall; }
    void showModePicker(std::function<void(QString)> /*failed*/) override { ++modePickers; }

private:
    struct Input : AudioInput
    {
        double rate = 0;
        std::shared_ptr<Request> request;
        double sampleRate() const override { return rate; }
    };
    QList<std::shared_ptr<Request>> open() const
    {
        QList<std::shared_ptr<Request>> found;
        for (const auto &each : m_requests) {
            if (const auto request = each.lock())
                found << request;
        }
        return found;
    }
    // Entries of closed inputs stay here expired; open() skips them.
    QList<std::weak_ptr<Request>> m_requests;
};
