/*
 * Measures how fast the automation server answers small health requests over loopback. The main
 * thread sits in an event loop while a second thread sends a batch of 5,000, and the batch is
 * timed as a whole.
 */
#include "../../tests/LoopbackCaller.h"

#include "App/AppState.h"
#include "App/Automation/AutomationServer.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Platform.h"

#include <QEventLoop>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <thread>

/// One client, one connection after another.
static void healthRequests(benchmark::State &state)
{
    const QTemporaryDir place;
    Platform platform(std::make_unique<SystemClock>());
    platform.folders = {.home = place.path(), .data = place.path()};
    AppState app;
    AutomationServer server;
    // Port 0 lets the system pick a free one, which is then asked back for the request.
    server.start(app, 0);
    const quint16 port = server.port().value_or(0);
    const QByteArray request = "GET /v1/health HTTP/1.1\r\nHost: 127.0.0.1:" + QByteArray::number(port) + "\r\n\r\n";

    constexpr int batch = 5000;
    for (auto _ : state) {
        int answered = 0;
        QEventLoop loop;
        std::thread client([&] {
            while (answered < batch && LoopbackCaller(port).send(request).answer().startsWith("HTTP/1.1 200"))
                ++answered;
            // Queued, so the quit runs in the loop's own thread, and is not lost if the client
            // ends before exec begins.
            QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
        });
        loop.exec();
        // `answered` is a plain int, so it may be read here only after the join.
        client.join();
        if (answered < batch)
            return state.SkipWithError("a request was not answered");
    }
    state.SetItemsProcessed(state.iterations() * batch);
}
BENCHMARK(healthRequests)->UseRealTime()->Unit(benchmark::kMillisecond);
