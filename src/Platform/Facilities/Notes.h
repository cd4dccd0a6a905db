#pragma once

#include "Platform/Result.h"

#include <QDateTime>
#include <QList>
#include <QString>

#include <optional>

struct Note
{
    QString id;
    QString name;
    QString folder;
    QDateTime changed = {};
};

enum class NoteWindow { None, NotSeen, Seen };

struct NotesError
{
    QString sentence;
};

/// The user's notes. Everything here waits: never on the main thread.
class Notes
{
public:
    virtual ~Notes() = default;

    /// The newest first.
    virtual QList<Note> all() const { return {}; }
    virtual QString text(const Note &) const { return {}; }
    /// The note goes into the folder "Notes" if there is none of this name.
    virtual Result<Note, NotesError> create(const QString & /*name*/, const QString & /*body*/,
                                            const QString & /*folder*/)
    {
        return NotesError{QStringLiteral("There is no place for notes.")};
    }
    /// Adds the text as further lines at the note's end.
    virtual Result<std::monostate, NotesError> append(const Note &, const QString & /*text*/)
    {
        return NotesError{QStringLiteral("There is no place for notes.")};
    }
    /// Opens a note, or without one the folder of all notes. `None` if no program could be started.
    virtual NoteWindow show(const std::optional<Note> &) { return NoteWindow::None; }
};
