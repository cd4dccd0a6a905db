#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

/// Finds the tool call that a brain wrote into its reply instead of making it, or that the user plainly asked for.
/// Such a call carries a mark: it needs the user's approval, and never replaces a file.
namespace ProviderCLIToolOutput {

struct ParsedCall
{
    QString id;
    QString name;
    QString argumentsJSON;

    bool operator==(const ParsedCall &) const = default;
};

struct Recovery
{
    QString content; ///< empty if there are calls
    QList<ParsedCall> calls;
};

Recovery textRecovery(const QString &content, const QList<BrainMessage> &messages);
bool hasRunnable(const QList<ChatCompletionsClient::ToolCall> &calls);

/// The mark counts only on the tools that can be recovered, since a brain may write it into any call.
bool isRecovered(const QString &tool, const QJsonObject &args);

} // namespace ProviderCLIToolOutput
