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
    /// In the folder "Notes" if there is none of this name.
    virtual Result<Note, NotesError> create(const QString & /*name*/, const QString & /*body*/,
                                            const QString & /*folder*/)
    {
        return NotesError{QStringLiteral("There is no place for notes.")};
    }
    /// As further lines at its end.
    virtual Result<std::monostate, NotesError> append(const Note &, const QString & /*text*/)
    {
        return NotesError{QStringLiteral("There is no place for notes.")};
    }
    /// Without a note: all of them. `None` if no program could be started.
    virtual NoteWindow show(const std::optional<Note> &) { return NoteWindow::None; }
};
