#include "Sessions/Discovery/Transcripts.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QString textOfBlock(const QJsonValue &block)
{
    const QString type = block["type"_L1].toString(u"text"_s);
    const bool isText = type == "text"_L1 || type == "input_text"_L1 || type == "output_text"_L1;
    const QString output = isText ? QString() : block["output"_L1]["text"_L1].toString();
    return output.isEmpty() ? block["text"_L1].toString() : output;
}

QString Transcripts::extractTextContent(const QJsonValue &content)
{
    if (content.isString())
        return content.toString().trimmed();
    QStringList pieces;
    for (const QJsonValue &block : content.toArray()) {
        if (const QString text = textOfBlock(block); !text.isEmpty())
            pieces << text;
    }
    return pieces.join(u'\n').trimmed();
}

QString Transcripts::claudeProjectDirEncoded(const QString &cwd)
{
    QString name;
    name.reserve(cwd.size());
    for (const QChar unit : cwd) {
        if (!unit.isLowSurrogate())
            name += unit == u' ' || unit == u'/' || unit.unicode() >= 128 ? u'-' : unit;
    }
    return name;
}

QString Transcripts::strictlyEncoded(const QString &cwd)
{
    QString name = cwd; // the tools count in UTF-16 too
    std::ranges::replace_if(name, [](QChar unit) { return unit.unicode() >= 128 || !unit.isLetterOrNumber(); }, u'-');
    return name;
}

bool Transcripts::mayBelongToProcess(const FileStamp &stamp, const std::optional<QDateTime> &startedAt)
{
    return !startedAt || stamp.mtime() >= startedAt->addSecs(-10);
}

std::optional<StampedFile> Transcripts::findMostRecentJSONLFile(const QString &folder,
                                                                const std::optional<QDateTime> &after)
{
    const QList<StampedFile> files = StampedFile::list(folder, ".jsonl"_L1);
    const auto newest =
        std::ranges::max_element(files, {}, [](const StampedFile &file) { return file.stamp.modifiedNanoseconds; });
    return newest != files.end() && mayBelongToProcess(newest->stamp, after) ? std::optional(*newest) : std::nullopt;
}

SessionAgentStatus Transcripts::cursorStatusFromMessages(const QList<SessionChatMessage> &messages,
                                                         std::chrono::milliseconds age)
{
    const bool owesAnswer = !messages.isEmpty() && messages.last().isUser && age <= 75s;
    return owesAnswer ? SessionAgentStatus::Processing : SessionAgentStatus::Idle;
}
