#pragma once

#include "Dictation/Models/DictationPhase.h"
#include "Dictation/Models/PermissionSnapshot.h"
#include "Dictation/Take/TakeStrip.h"
#include "Platform/DelayedWork.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Settings/HotkeySettings.h"

#include <QCoroTask>
#include <QDateTime>

#include <deque>
#include <memory>

class AudioCaptureService;
struct DictationEntry;
class DictationHistory;
class DictationHud;
class DictationOverlay;
class DictationSettings;
class DictationTake;
class DictationWizard;
class EngineReadiness;
class HotkeyService;
class SpeechEngines;
class TalkReview;
class TalkTranscriber;
class TextInjector;
struct DictationHooks;

/// Press-to-type: what views watch of it, its key, and the owner of its parts. One dictation is a `DictationTake`; the
/// user need not wait for one before he speaks the next.
class DictationController : public QObject
{
    Q_OBJECT
    PUBLISHED(DictationPhase, phase, setPhase, DictationPhase::Idle)
    PUBLISHED(bool, notchExpanded, setNotchExpanded)
    PUBLISHED(QString, lastTranscript, setLastTranscript)
    PUBLISHED(QString, livePreview, setLivePreview)
    PUBLISHED(QString, talkPreview, setTalkPreviewText)
    PUBLISHED(bool, talkPreviewActive, setTalkPreviewActive)
    PUBLISHED(QString, statusText, setStatusText, QStringLiteral("Ready"))
    PUBLISHED_OPTIONAL(QString, errorMessage, setErrorMessage)
    PUBLISHED(PermissionSnapshot, permissions, setPermissions)
    PUBLISHED(bool, isAwaitingApproval, setIsAwaitingApproval)
    PUBLISHED(QString, approvalDraft, setApprovalDraft)
    /// Whether the user has typed or clicked since the last dictation: Escape is then meant for another program.
    PUBLISHED(bool, hasUserTyped, setHasUserTyped)

public:
    enum class Preview { Inactive, Active };
    /// A recording that no engine could read.
    struct Unheard
    {
        QString wavPath;
        QDateTime since;
        bool isOnlyCopied = false; ///< not typed: it is so old that the user has forgotten it
    };

    static DictationController &shared();
    DictationController();
    ~DictationController() override;

    DictationSettings &settings() const { return *m_settings; }
    EngineReadiness &readiness() const { return *m_readiness; }
    DictationHistory &history() const { return *m_history; }
    /// Microphone and engines, as lent to spoken turns; and the review of what was heard.
    TalkTranscriber &talk() const { return *m_talk; }
    TalkReview &review() const { return *m_review; }
    AudioCaptureService &audio() const { return *m_audio; }
    TextInjector &injector() const { return *m_injector; }
    const std::shared_ptr<SpeechEngines> &engines() const { return m_engines; }
    void setEngines(std::shared_ptr<SpeechEngines> engines) { m_engines = std::move(engines); }

    DictationHooks &hooks() const { return *m_hooks; }
    DictationWizard &wizard() const;
    DictationHud &hud() const;
    /// The caller owns what it sets here, and sets null before that is destroyed.
    void setWizard(DictationWizard *wizard) { m_wizard = wizard; }
    void setHud(DictationHud *hud) { m_hud = hud; }
    void setOverlay(DictationOverlay *overlay) { m_overlay = overlay; }

    void bootstrap();
    /// Closes the microphone and leaves no recording behind.
    void shutDown();
    void rebindHotkey();
    static QString typeKeyLabel();
    /// The status line while nothing goes on.
    QString restingStatus() const;
    void refreshPermissions();

    void startDictation(std::optional<double> pressedAt = {});
    void stopDictationAndTranscribe();
    /// Cancels the dictation that was spoken last.
    void cancelDictation();
    /// Without a status, the line says which key to hold.
    void dismissOverlayAndIdle(const std::optional<QString> &status = {});

    Q_INVOKABLE void confirmApproval();
    void testPasteNow();
    void remember(const DictationEntry &entry);
    /// Whether the file was cleared too.
    QCoro::Task<bool> clearHistory();

    void showOverlay();
    void hideOverlay();
    void noteOverlayContentChanged();
    /// The overlay stays if something else has begun by then.
    void keepOverlayBrieflyThenHide(Clock::Duration delay);
    void keepOverlay() { m_linger.cancel(); }

    /// The dictation whose key is down.
    DictationTake *heldTake() const;
    qsizetype takesUnderWay() const;
    /// Keeps a recording that no engine could read. A tap of the key tries the oldest one again, as the answer tells
    /// the user.
    QString keepUnheard(const QString &wavPath);
    /// The oldest of those recordings; without a path if the key was held for longer than a tap.
    Unheard takeUnheard(std::chrono::duration<double> held);
    /// A take has come to another phase, or to its end.
    void followTakes();
    void showProblem(const TakeStrip::Problem &problem);
    /// Shows the problem once all takes are over: until then, the overlay belongs to a later one.
    void keepProblem(const TakeStrip::Problem &problem);

    void setTalkPreview(const QString &text, Preview preview);
    void clearTalkPreview();

Q_SIGNALS:
    /// With the status line that tells the user.
    void failed(const QString &status);

private:
    void followSettings();
    void listenToKeyAndMicrophone();
    void listenToTyping();
    void dropTakes(const std::optional<QString> &status = {});
    void dropLastTake(const std::optional<QString> &status = {});
    void endTakes();

    std::shared_ptr<SpeechEngines> m_engines;
    DictationOverlay *m_overlay = nullptr;
    DictationWizard *m_wizard = nullptr;
    DictationHud *m_hud = nullptr;
    DelayedWork m_linger;
    bool m_didBootstrap = false;
    QList<Unheard> m_unheard;
    std::unique_ptr<DictationHooks> m_hooks;
    std::unique_ptr<DictationSettings> m_settings;
    std::unique_ptr<DictationHistory> m_history;
    std::unique_ptr<EngineReadiness> m_readiness;
    std::unique_ptr<TalkReview> m_review;
    std::unique_ptr<TalkTranscriber> m_talk;
    std::unique_ptr<AudioCaptureService> m_audio;
    std::unique_ptr<TextInjector> m_injector;
    std::unique_ptr<HotkeyService> m_hotkey;
    std::deque<std::unique_ptr<DictationTake>> m_takes; ///< as they were spoken; some may be over
    std::optional<TakeStrip::Problem> m_problem; ///< of an earlier take, until the last one is over
    StopScope m_pasteTest;
};
