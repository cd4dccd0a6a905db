#pragma once

#include "Platform/Cases.h"

#include <QList>
#include <QString>

/// What a talk thread is called, and what the next one is told about it.
namespace VoiceThreadPolicy {

enum class Kind { Command, Conversation };
CASES(Kind, {Command, u"command"}, {Conversation, u"conversation"})

/// Beginnings of notes that leave a question unanswered. Any other note ends it.
inline constexpr QStringView noteOnWork = u"your tools did this: ", noteOnCard = u"then the chat said: ";

struct Turn
{
    QString role; ///< "user", "assistant", or "note" for what the program tells a brain
    QString text;

    bool operator==(const Turn &) const = default;
};

struct Handoff
{
    QString previousTitle;
    Kind kind = Kind::Command;
    QString note;

    bool operator==(const Handoff &) const = default;
};

Kind kind(int userTurns);
QString title(const QString &firstUserUtterance, Kind kind);
QString handoffNote(const QList<Turn> &turns);
QString handoffSystemBlock(const Handoff &handoff);

} // namespace VoiceThreadPolicy
