#pragma once

#include "Settings/BrainSettings.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Brains/ChatCompletionsClient.h"

#include "TestCredentials.h"

/// One local server in the place of every provider.
struct TestBrains : TestCredentials
{
    std::optional<TestServer> server;

    void serve(LLMProvider provider, const QList<TestAnswer> &answers)
    {
        server.emplace(answers);
        const auto below = [this](const char *path) { return server->url().toString() + QLatin1String(path); };
        ProviderAddresses::current() = {below("openai"), below("xai"), below("anthropic"), QUrl(below("token")), ProviderAddresses::current().readAloud};
        BrillhavenSettings::codexBaseURL.set(below("codex"));
        BrillhavenSettings::llmLocalBaseURL.set(below("local/"));
        BrillhavenSettings::llmNimBaseURL.set(below("nim"));
        BrillhavenSettings::llmProvider.set(provider);
    }

    QByteArrayList paths() const
    {
        QByteArrayList paths;
        for (const TestRequest &request : server->requests())
            paths << request.path;
        return paths;
    }

    static QByteArray stream(const char *name)
    {
        return Files::read(QStringLiteral(":/streams/%1.sse").arg(QLatin1String(name))).value();
    }
};
