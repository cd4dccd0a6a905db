#include "Hands/SkillReceipt.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

static QStringList entries(const QMap<QString, QString> &evidence, QChar between)
{
    QStringList texts;
    for (const auto &[key, value] : evidence.asKeyValueRange())
        texts << key + between + value;
    return texts;
}

static std::optional<QString> labelledPart(const Expression &part, const QString &reply)
{
    const auto match = part->match(reply);
    return match.hasMatch() ? std::optional(match.captured(1).trimmed()) : std::nullopt;
}

std::optional<QString> SkillReceipt::macActionLine() const
{
    if (status == Status::Clarify)
        return std::nullopt;
    QString line = u"%1: %2 — %3"_s.arg(Cases::rawValue(status).toUpper(), skillId, speak);
    if (recovery && !recovery->isEmpty())
        line += " recovery="_L1 + *recovery;
    if (!evidence.isEmpty())
        line += " ["_L1 + entries(evidence, u'=').join(u' ') + u']';
    return line;
}

std::optional<QString> SkillReceipt::extractSpeak(const QString &reply)
{
    static const Expression speakLine(uR"((?im)^\s*SPEAK\s*:\s*(.+)$)");
    return labelledPart(speakLine, reply);
}

std::optional<QString> SkillReceipt::extractChat(const QString &reply)
{
    static const Expression chatPart(uR"((?is)\bCHAT\s*:\s*(.+)$)");
    return labelledPart(chatPart, reply);
}

QString SkillReceipt::receiptFooter(const QMap<QString, QString> &evidence)
{
    return u"\n\n---\nReceipt · "_s
        + (evidence.isEmpty() ? u"verified hands"_s : entries(evidence, u' ').join(u" · "_s));
}
