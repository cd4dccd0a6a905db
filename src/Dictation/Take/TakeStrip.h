#pragma once

#include "Platform/Facilities/Clock.h"

#include <QString>

#include <optional>

class DictationController;

/// What the overlay shows of one take. While the user speaks the next take, the overlay belongs to that one, and what
/// went wrong with this one is shown afterwards.
class TakeStrip
{
public:
    explicit TakeStrip(DictationController &dictation) : m_dictation(dictation) {}
    TakeStrip(const TakeStrip &) = delete;
    TakeStrip &operator=(const TakeStrip &) = delete;

    /// For a password: the strip shows that there is a text, but not which.
    void conceal() { m_isSecret = true; }

    /// Why the text may lack words; `end` then tells that, too.
    void noteGap(const QString &reason) { m_gap = reason; }

    void say(const QString &status);
    /// The words, heard or written.
    void preview(const QString &text);
    /// Shows the overlay, if the user has it switched on.
    void show();
    void end(const QString &status, Clock::Duration linger);
    /// Ends without the overlay: the text is seen in a window of this program.
    void endUnseen(const QString &status);

    struct Problem
    {
        QString status;
        QString line = {}; ///< in place of the status, which the overlay shortens
        std::optional<QString> detail = {};
        Clock::Duration linger = std::chrono::seconds(2);
    };
    void fail(const Problem &problem);

private:
    bool isInView() const;

    DictationController &m_dictation;
    bool m_isSecret = false;
    QString m_gap;
};
