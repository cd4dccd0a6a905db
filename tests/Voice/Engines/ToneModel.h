#pragma once

#include "Platform/Children/ChildProcess.h"
#include "Platform/Storage/Files.h"
#include "Voice/Engines/Viridu/ViriduInstaller.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QCoreApplication>

/// While this lives, the real set-up scripts install a model that hears a word in each pitch. It knows these:
/// open close the settings session what time is it hello world stop.
class ToneModel
{
public:
    explicit ToneModel(TestPlatform &platform)
        : folder(platform.folders.home + QLatin1String("/tones")),
          m_list("BRILLHAVEN_SPEECH_MODEL_LIST", folder.toUtf8() + "/model.list")
    {
        platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + QLatin1String("/../src");
        run({QStringLiteral("make"), folder});
    }

    /// One press of the default engine's button; whether it is ready afterwards.
    static bool install()
    {
        auto &installer = ViriduInstaller::shared();
        installer.install();
        waitUntil([&] { return installer.state() != ViriduInstaller::State::Installing; });
        return installer.state() == ViriduInstaller::State::Ready;
    }

    /// The path of a recording of these words. "-" is a pause, and no word may follow itself.
    QString say(const QString &words)
    {
        const QString path = folder + QStringLiteral("/tarrowind-16k-%1.wav").arg(++m_recordings);
        run(QStringList{QStringLiteral("say"), path} + words.split(u' '));
        return path;
    }

    const QString folder;

private:
    static void run(const QStringList &arguments)
    {
        const QString script = QCoreApplication::applicationDirPath() + QLatin1String("/tone_model.py");
        const auto outcome = ChildProcess::runBlocking({.program = QStringLiteral("/usr/bin/python3"),
                                                        .arguments = QStringList(script) + arguments,
                                                        .limit = std::chrono::minutes(1)});
        ASSERT_TRUE(outcome);
        ASSERT_EQ(outcome->exitCode, 0) << outcome->errors.toStdString();
    }

    TestVariable m_list;
    int m_recordings = 0;
};
