/*
 * Writes a receipt's facts as text, for the action log and for the end of a chat message.
 */
#include "Hands/SkillReceipt.h"

using namespace Qt::StringLiterals;

static QStringList entries(const QMap<QString, QString> &evidence, QChar between)
{
    QStringList texts;
    // QMap goes through its keys in sorted order, so equal evidence always gives equal text.
    for (const auto &[key, value] : evidence.asKeyValueRange())
        texts << key + between + value;
    return texts;
}

std::optional<QString> SkillReceipt::macActionLine() const
{
    if (status == Status::Clarify)
        return std::nullopt;
    // An example of the whole line: "OK: notes — Saved. [file=a.md]".
    QString line = u"%1: %2 — %3"_s.arg(Cases::rawValue(status).toUpper(), skillId, speak);
    if (recovery && !recovery->isEmpty())
        line += " recovery="_L1 + *recovery;
    if (!evidence.isEmpty())
        line += " ["_L1 + entries(evidence, u'=').join(u' ') + u']';
    return line;
}

QString SkillReceipt::receiptFooter(const QMap<QString, QString> &evidence)
{
    return u"\n\n---\nReceipt · "_s
        + (evidence.isEmpty() ? u"verified hands"_s : entries(evidence, u' ').join(u" · "_s));
}
