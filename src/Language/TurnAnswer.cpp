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
    QStringList parts{above, display, below};
    CodeFences fences; // of an answer that was broken off
    if (!below.isEmpty()) {
        for (const QStringView line : QStringView(display).tokenize(u'\n'))
            fences.isFence(line);
    }
    if (fences.isOpen())
        parts[1] += "\n```"_L1;
    parts.removeAll(QString());
    return parts.join("\n\n"_L1);
}
