#pragma once

#include "Channels/ChatTurnOrigin.h"
#include "Language/TurnAnswer.h"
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
    // See `TurnAnswer`. A brain that is told of the chat gets neither these nor the text of a failure.
    FIELD(QString, above)
    FIELD(QString, below)
    FIELD(QString, question)
    FIELD(bool, isFailure)
    FIELD(bool, isShownWhole)
    /// What a brain is told about an answer besides: what its tools have changed, or how it was judged.
    QStringList notes = {};

    bool operator==(const OrchestratorChatMessage &) const = default;

    QString idText() const { return id.toString(); }
    TurnAnswer answer() const
    {
        return {.display = text,
                .isFailure = isFailure,
                .isShownWhole = isShownWhole,
                .above = above,
                .below = below,
                .question = question};
    }
    void setAnswer(const TurnAnswer &answer)
    {
        text = answer.display;
        isFailure = answer.isFailure;
        isShownWhole = answer.isShownWhole;
        above = answer.above;
        below = answer.below;
        question = answer.question;
    }
};
