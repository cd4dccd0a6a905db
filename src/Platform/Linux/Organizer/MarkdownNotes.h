#pragma once

#include "Platform/Facilities/Notes.h"

class Platform;

/// Each note is a Markdown file, whose first line is the note's name. They lie in one folder and its subfolders.
class MarkdownNotes : public Notes
{
public:
    MarkdownNotes(Platform &platform, QString root) : m_platform(platform), m_root(std::move(root)) {}

    QList<Note> all() const override;
    QString text(const Note &note) const override;
    Result<Note, NotesError> create(const QString &name, const QString &body, const QString &folder) override;
    Result<std::monostate, NotesError> append(const Note &note, const QString &text) override;
    NoteWindow show(const std::optional<Note> &note) override;

private:
    Platform &m_platform;
    const QString m_root;
};
