#pragma once

#include "Channels/ChatTurnOrigin.h"
#include "Platform/Field.h"

#include <QDateTime>
#include <QUuid>

/// One line of the island's chat.
struct OrchestratorChatMessage
{
    Q_GADGET
    Q_PROPERTY(QString id READ idText CONSTANT)

public:
    enum class Role { User, Assistant, System };
    Q_ENUM(Role)

    /// The text of a line whose words have yet to come.
    static constexpr QStringView placeholder = u"…";

    QUuid id = QUuid::createUuid();
    FIELD(Role, role)
    FIELD(QString, text)
    FIELD(QDateTime, at)
    FIELD(QStringList, imagePaths)
    FIELD(ChatTurnOrigins::ChatTurnOrigin, origin, ChatTurnOrigin::Unknown)

    bool operator==(const OrchestratorChatMessage &) const = default;

    QString idText() const { return id.toString(); }
};
