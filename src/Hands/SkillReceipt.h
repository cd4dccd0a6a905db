#pragma once

#include "Channels/ChatInlinePrompt.h"
#include "Platform/Cases.h"

#include <QMap>

/// What came of a skill: all that the user sees and hears, and the facts behind it.
struct SkillReceipt
{
    enum class Status {
        Ok,
        Partial,
        Blocked,
        Failed,
        Clarify, ///< it needs more from the user, and has changed nothing
    };

    Status status = Status::Failed;
    QString skillId;
    QStringList hands; ///< the instruments that it used
    QString speak;
    QString chat;
    QMap<QString, QString> evidence;
    QStringList tools;
    std::optional<QString> recovery; ///< where the user can lift a block
    std::optional<ChatInlinePrompt> inlinePrompt;

    bool operator==(const SkillReceipt &) const = default;

    /// None for a question back.
    std::optional<QString> macActionLine() const;

    static QString receiptFooter(const QMap<QString, QString> &evidence);
};
CASES(SkillReceipt::Status, {Ok, u"ok"}, {Partial, u"partial"}, {Blocked, u"blocked"}, {Failed, u"failed"},
      {Clarify, u"clarify"})
