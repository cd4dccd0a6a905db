#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QUrl>

#include <optional>

/// What the realtime server is told about a conversation.
namespace RealtimeConfiguration {

inline constexpr QLatin1StringView model("gpt-realtime-2.1");

struct Choices
{
    QString persona;
    QString liveState; ///< may be empty
    bool serverFindsTurns;
    std::optional<QString> voice;
};

/// `api` is the address of the HTTP interface, up to its version.
QUrl address(const QString &api);
/// Replaces a voice that only the speech endpoint has.
QJsonObject audioOutput(const std::optional<QString> &voice);
QJsonObject sessionUpdate(const Choices &choices);

const QJsonArray &tools();
/// The rules that follow the persona in the instructions.
QString fixedInstructions();

} // namespace RealtimeConfiguration
