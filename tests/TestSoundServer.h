#pragma once

#include "Platform/Linux/DevicePermissions.h"
#include "Platform/Linux/Sound/PulseMicrophone.h"
#include "Platform/Linux/Sound/PulseSounds.h"
#include "Platform/Linux/Sound/PulseSpeaker.h"
#include "Platform/Linux/Sound/SoundServer.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

/// A real sound server of the test's own, with the devices of scripts/with-sound. For the inside of scripts/shielded.
class TestSoundServer
{
public:
    ~TestSoundServer() { stop(); }

    /// On a busy machine the server drops sound unless it moves it in large pieces, which come later.
    enum class Pieces { Large, Usual };

    [[nodiscard]] bool start(Pieces pieces = Pieces::Large)
    {
        prepare(m_script);
        m_script.start(QCoreApplication::applicationDirPath() + QStringLiteral("/../../scripts/with-sound"),
                       {QStringLiteral("sh"), QStringLiteral("-c"), QStringLiteral("echo ready; cat")});
        if (!m_script.waitForReadyRead(60'000))
            return false;
        if (pieces == Pieces::Large)
            run("pw-metadata -n settings 0 clock.force-quantum 4096");
        return true;
    }
    void stop()
    {
        m_script.closeWriteChannel();
        m_script.waitForFinished();
    }

    /// Gives the platform the real microphone, speaker and sounds.
    void installIn(Platform &platform) const
    {
        const auto server = std::make_shared<SoundServer>("unix:" + m_runtime.path().toUtf8() + "/pulse/native");
        platform.microphone = std::make_unique<PulseMicrophone>(server);
        platform.sounds = std::make_unique<PulseSounds>(server);
        platform.speaker = std::make_unique<PulseSpeaker>(server);
        platform.permissions = std::make_unique<DevicePermissions>(*platform.microphone);
    }

    /// The output of a shell line that talks to this server. It blocks; the microphone goes on hearing.
    QByteArray run(const QByteArray &line) const
    {
        QProcess shell;
        prepare(shell);
        shell.start(QStringLiteral("sh"), {QStringLiteral("-c"), QString::fromUtf8(line)});
        shell.waitForFinished();
        return shell.readAllStandardOutput().trimmed();
    }
    void say(const QByteArray &words) const { run("espeak-ng -v en-us --stdout '" + words + "' | paplay -d mouth"); }
    void play(const QString &wavFile) const { run("paplay -d mouth '" + wavFile.toUtf8() + "'"); }
    bool isMicrophoneInUse() const { return run("pactl list source-outputs").contains("Brillhaven"); }

    /// Makes a program talk to this server.
    void prepare(QProcess &process) const
    {
        auto environment = QProcessEnvironment::systemEnvironment();
        environment.insert(QStringLiteral("XDG_RUNTIME_DIR"), m_runtime.path());
        process.setProcessEnvironment(environment);
    }

private:
    QTemporaryDir m_runtime;
    QProcess m_script;
};
