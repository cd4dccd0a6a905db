#pragma once

#include <QString>
#include <QUrl>

/// The servers that no setting names. Tests put their own in their place.
struct ProviderAddresses
{
    QString openAI = QStringLiteral("https://api.openai.com/v1");
    QString xAI = QStringLiteral("https://api.x.ai/v1");
    QString anthropic = QStringLiteral("https://api.anthropic.com/v1");
    QUrl refreshURL{QStringLiteral("https://auth.openai.com/oauth/token")};
    QString readAloud = QStringLiteral("https://speech.platform.bing.com/consumer/speech/synthesize/readaloud");

    static ProviderAddresses &current();
};
