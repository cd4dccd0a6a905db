/*
 * Replaces audio output and speech synthesis. Written bytes wait in their output until a zero
 * timer or the test plays them; they then join one common record and the writer is told how many
 * were heard. Flushing drops what waits without a report. The outputs belong to whoever opened
 * them, and the speaker follows them through pointers that turn null when they are destroyed.
 */
#pragma once

#include "Platform/Facilities/Speaker.h"
#include "Platform/Facilities/SystemVoice.h"

#include <QPointer>
#include <QTimer>

#include <mutex>

/// A speaker that plays all at once, from the event loop, unless the test holds it.
class FakeSpeaker : public Speaker
{
public:
    bool isAbsent = false;
    bool isHeld = false; ///< then only `play` lets anything be heard
    QByteArray heard;

    /// Written, and neither heard nor dropped.
    qsizetype waiting() const
    {
        qsizetype bytes = 0;
        for (const QPointer<Output> &output : m_outputs)
            bytes += output ? output->waiting.size() : 0;
        return bytes;
    }
    bool isPlaying() const { return waiting() > 0; }
    // Destroyed outputs remain in the list as null, so one is open if there are fewer nulls than
    // entries.
    bool isOpen() const { return m_outputs.count(nullptr) < m_outputs.size(); }

    void play(qsizetype bytes = std::numeric_limits<qsizetype>::max())
    {
        // Goes through a copy, since a callback may open another output and change the list. The
        // limit applies to each output: play(100) can let two of them sound 100 bytes each.
        for (const QPointer<Output> &output : QList(m_outputs)) {
            if (output)
                output->play(bytes);
        }
    }
    void unplug()
    {
        for (const QPointer<Output> &output : QList(m_outputs)) {
            // Only an output with bytes waiting is told of the loss; they are dropped first, so
            // the callback finds nothing left to play.
            if (output && !std::exchange(output->waiting, {}).isEmpty())
                Request(output->request).onLost({QStringLiteral("The speaker was disconnected")});
        }
    }

    Opened open(Request request) override
    {
        if (isAbsent)
            return SpeakerError{};
        auto output = std::make_unique<Output>(*this, std::move(request));
        m_outputs << output.get();
        return std::unique_ptr<AudioOutput>(std::move(output));
    }

private:
    struct Output : QObject, AudioOutput
    {
        Output(FakeSpeaker &speaker, Request request) : speaker(speaker), request(std::move(request)) {}

        void write(const QByteArray &pcm) override
        {
            waiting += pcm;
            // With the output as context, the timer dies with it. After two writes in a row the
            // first timer plays both, and the second finds nothing and reports nothing.
            QTimer::singleShot(0, this, [this] {
                // Read when the timer fires, so holding the speaker after a write still stops it.
                if (!speaker.isHeld)
                    play(waiting.size());
            });
        }
        void flush() override { waiting.clear(); }
        void play(qsizetype bytes)
        {
            const QByteArray pcm = waiting.left(bytes);
            waiting.remove(0, pcm.size());
            speaker.heard += pcm;
            // The callback runs from a copy of the request, because it may destroy this output and
            // the original with it.
            if (!pcm.isEmpty())
                Request(request).onHeard(pcm.size());
        }

        FakeSpeaker &speaker;
        Request request;
        QByteArray waiting;
    };
    QList<QPointer<Output>> m_outputs;
};

/// Its sound is the text itself: `QString::fromUtf16` reads what a `FakeSpeaker` has heard.
class FakeSystemVoice : public SystemVoice
{
public:
    static QByteArray soundOf(const QString &text)
    {
        QByteArray loud;
        for (const QChar c : text)
            loud.append('\0').append(c.toLatin1());
        return loud;
    }

    QStringList texts() const
    {
        const std::scoped_lock locked(m_guard);
        return m_texts;
    }
    QByteArray synthesize(const QString &text, Gender) override
    {
        const std::scoped_lock locked(m_guard);
        m_texts << text;
        return soundOf(text);
    }

private:
    // Lets one thread synthesize while the test reads the texts, which are returned as a copy.
    mutable std::mutex m_guard;
    QStringList m_texts;
};
