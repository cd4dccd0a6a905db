#pragma once

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Platform/Pending.h"

#include "BackgroundWork.h"
#include "FakeControls.h"
#include "FakeMicrophone.h"
#include "FakeSounds.h"

#include <QDir>

/// Engines that hear what the test says. One without an entry in `heard` fails with "NAME missed".
class ScriptedEngines : public SpeechEngines
{
public:
    QMap<TranscriptionEngine, QString> heard;
    QStringList inTurn; ///< or else these, one for each recording
    QList<WhisperModel> whisperModels; ///< that are on disk
    bool isReady = true; ///< all but Whisper
    std::optional<Pending<bool>> gate; ///< no answer comes before it opens, whatever is stopped
    QStringList asked; ///< "viridu transcribe", "whisper/base translate"
    QList<TranscriptionEngine> warmed;

    QCoro::Task<ModelReadyStatus> ensureReady(EngineChoice choice) override
    {
        const bool isThere = choice.engine == TranscriptionEngine::Whisper ? whisperModels.contains(choice.whisperModel) : isReady;
        co_return {isThere, Cases::rawValue(choice.engine) + QLatin1String(isThere ? " ready" : " missing")};
    }
    QCoro::Task<> warm(EngineChoice choice) override
    {
        warmed << choice.engine;
        co_return;
    }
    QCoro::Task<Transcription> transcribe(EngineChoice choice, QString, DictationMode mode, std::stop_token) override
    {
        const QString name = Cases::rawValue(choice.engine);
        const QString model = choice.engine == TranscriptionEngine::Whisper ? QString(u'/' + Cases::rawValue(choice.whisperModel)) : QString();
        asked << name + model + u' ' + Cases::rawValue(mode);
        const Transcription answer = !inTurn.isEmpty() ? Transcription(inTurn.takeFirst())
            : heard.contains(choice.engine) ? Transcription(heard[choice.engine]) : SpeechError::failed(name + QLatin1String(" missed"));
        if (const auto closed = std::exchange(gate, std::nullopt)) // only one can wait at it
            co_await closed->wait();
        co_return answer;
    }
};

/// Press-to-type, started, on a desktop whose front application has an empty field.
struct DictationDesk : ControlledDesk, DictationOverlay
{
    explicit DictationDesk(const QString &identifier = {}) : ControlledDesk(identifier)
    {
        QDir().mkpath(platform.folders.temporary);
        platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + QLatin1String("/../src"); // looked up once
        dictation.setEngines(engines);
        dictation.setOverlay(this);
        dictation.bootstrap();
        pass({});
    }
    ~DictationDesk() override
    {
        dictation.shutDown();
        pass(std::chrono::seconds(1));
        dictation.setOverlay(nullptr);
    }

    /// Time passes only while no other thread works.
    void pass(std::chrono::milliseconds time)
    {
        finishBackgroundWork(dictation);
        for (constexpr std::chrono::milliseconds step(20); time.count() > 0; time -= step) {
            platform.time().advance(std::min(step, time));
            finishBackgroundWork(dictation);
        }
    }
    void speak()
    {
        pass(std::chrono::milliseconds(60));
        keys.press(Key::rightOption);
        microphone.hearTone(0.3);
        pass({});
    }
    void letGo()
    {
        keys.release(Key::rightOption);
        pass(std::chrono::milliseconds(100));
    }
    void dictate(const QString &words)
    {
        engines->heard[settings.transcriptionEngine()] = words;
        speak();
        letGo();
    }

    FakeControls::Control &field() { return controls.at(element); }
    QString typed() { return field().details.value; }
    QStringList recordings() const { return QDir(platform.folders.temporary).entryList({QStringLiteral("*.wav")}); }

    void show() override { isOverlayShown = true; }
    void hide() override { isOverlayShown = false; }

    bool isOverlayShown = false;
    AccessibleElement element = *(controls.focused = controls.add({.role = QStringLiteral("AXTextArea"), .isEditable = true}));
    FakeMicrophone &microphone = platform.use<FakeMicrophone>(platform.microphone);
    FakeSounds &sounds = platform.use<FakeSounds>(platform.sounds);
    std::shared_ptr<ScriptedEngines> engines = std::make_shared<ScriptedEngines>();
    DictationController &dictation = DictationController::shared();
    DictationSettings &settings = dictation.settings();
};
