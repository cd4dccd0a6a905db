#pragma once

#include "Platform/DelayedWork.h"
#include "Platform/Published.h"

/// Turns the level and the text of what is being spoken into movements of a mouth. The avatar pages follow its signals.
class LiveLipSyncBridge : public QObject
{
    Q_OBJECT

public:
    enum class Shape { Rest, Aa, Ih, Ou, Ee, Oh };
    Q_ENUM(Shape)
    enum class KeepPending { No, Yes };
    struct Key
    {
        double t; ///< seconds from the start of the track
        Shape shape;
    };

    PUBLISHED(float, jaw, setJaw)
    PUBLISHED(Shape, shape, setShape, Shape::Rest)

public:
    static LiveLipSyncBridge &shared();

    void pushAudioLevel(float level);
    void prepareSpeech(const QString &text, double durationSec);
    void beginPlayback(double audioLeadInSec);
    /// `prepareSpeech` and `beginPlayback`, with a guess at how long the text takes.
    void beginSpeech(const QString &text);
    void clear(KeepPending keepPending = KeepPending::No);

    static QList<Key> buildKeys(const QString &text, double durationSec);

Q_SIGNALS:
    void lipSyncPushed(float level);
    void speechVisemesPushed(const QString &text, double durationSec);
    void speechVisemesCleared();

private:
    struct Clip
    {
        QString text;
        double duration;
    };
    void stepTrack(QList<Key> keys, qsizetype next, Clock::Duration start);

    float m_smoothJaw = 0;
    std::optional<Clip> m_pending;
    DelayedWork m_visemeTask;
};
