#include "Desktop/MacActionResult.h"

#include <QStringList>

using namespace Qt::StringLiterals;

MacActionResult MacActionResult::failed(const QString &action, const QString &detail,
                                        const std::optional<QString> &recovery, const Evidence &evidence)
{
    return {Status::Failed, action, detail, evidence, recovery};
}

QString MacActionResult::toolLine() const
{
    QString line = u"%1: %2 — %3"_s.arg(Cases::label(status), action, detail);
    if (recovery && !recovery->isEmpty())
        line += " recovery="_L1 + *recovery;
    if (!evidence.isEmpty())
        line += " ["_L1 + evidenceText(u' ') + u']';
    return line;
}

QString MacActionResult::traceToken() const
{
    return action + u':' + Cases::rawValue(status);
}

QString MacActionResult::evidenceText(QChar separator) const
{
    QStringList entries;
    for (const auto &[key, value] : evidence.asKeyValueRange())
        entries << key + u'=' + value;
    return entries.join(separator);
}
