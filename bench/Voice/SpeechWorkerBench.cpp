#include "Platform/Storage/Files.h"
#include "Voice/Engines/Viridu/ViriduRuntime.h"
#include "Voice/Engines/Viridu/ViriduService.h"

#include "TestPlatform.h"

#include <QFile>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

/// Our share of a transcription: the look at the installation, and the way to a worker that answers at once and back.
static void askAWarmSpeechWorker(benchmark::State &state)
{
    const TestPlatform platform;
    const QString model = u"models/speech/FermionResearch__Viridu-2/model_viridu2_c4c_int6/"_s;
    for (const QString &file : {model + u"config.json"_s, model + u"packed_manifest.json"_s, model + u"model.fermion"_s,
                                u"models/ready-0.2.4"_s, u"viridu_worker.py"_s})
        (void)Files::replace(ViriduRuntime::root() + u'/' + file, {});
    (void)Files::replace(ViriduRuntime::python(), R"(#!/bin/sh
        echo '{"ok":true,"event":"ready"}'; while read -r line; do echo '{"ok":true,"text":"Hello."}'; done)");
    QFile::setPermissions(ViriduRuntime::python(), QFile::ReadOwner | QFile::ExeOwner);

    auto &service = ViriduService::shared();
    QCoro::waitFor(service.warm());
    for (auto _ : state) {
        auto heard = service.transcribe(u"/tmp/recording.wav"_s, DictationMode::Transcribe, u"en"_s);
        while (!heard.isReady())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        heard.then([&state](const Transcription &text) {
            if (!text)
                state.SkipWithError("The worker did not answer.");
        });
    }
}
BENCHMARK(askAWarmSpeechWorker)->Unit(benchmark::kMicrosecond)->UseRealTime();
