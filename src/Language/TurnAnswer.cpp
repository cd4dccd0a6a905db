#include "Language/TurnAnswer.h"

#include "Language/AnswerReader.h"
#include "Language/CodeFences.h"
#include "Platform/Expression.h"

#include <QStringList>

using namespace Qt::StringLiterals;

TurnAnswer TurnAnswer::written(const QString &reply)
{
    static const Expression thought(uR"((?s)^\s*+<think>.*?</think>)");
    AnswerReader reader;
    reader.add(QString(reply).remove(thought));
    return reader.answer();
}

QString TurnAnswer::shown() const
{
    // What a failure has cut short ends with the reason, where the reader misses the rest.
    QStringList parts = isFailure ? QStringList{below, above, display} : QStringList{above, display, below};
    parts << question;
    parts.removeAll(QString());
    for (QString &part : parts) {
        CodeFences fences; // of an answer that was broken off
        if (&part != &parts.last()) {
            for (const QStringView line : QStringView(part).tokenize(u'\n'))
                fences.isFence(line);
        }
        if (fences.isOpen())
            part += "\n```"_L1;
    }
    return parts.join("\n\n"_L1);
}
