/*
 * Lets one static parser decide both whether a command matches and what is written.
 */
#pragma once

#include "Hands/HandsSkill.h"

/// Saves a note.
class NoteWriteSkill : public HandsSkill
{
public:
    QString id() const override { return QStringLiteral("skill.note.write"); }
    bool matches(const SkillContext &context) const override;
    QCoro::Task<SkillReceipt> execute(SkillContext context) const override;

    struct Note
    {
        QString title;
        // Empty if nothing splits the text, which is then all title.
        QString body = {};
    };
    /// None if it is another request.
    static std::optional<Note> parseNote(const Utterance &command);
};
