/*
 * Pieces runs together from the log's tail: the first "creating instance" line of a name opens a
 * run, and later "loop" lines add its sessions.
 */
#include "Sessions/Agents/Opencode/OpencodeLog.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Files.h"

#include <QHash>

QList<OpencodeLog::Run> OpencodeLog::runs(const QString &path)
{
    // timestamp=2026-01-02T10:00:00Z level=INFO run=ab message="creating instance" directory=/srv/shop
    // timestamp=2026-01-02T10:00:05Z level=INFO run=ab message=loop session.id=ses_1 step=0
    static const Expression event(uR"re((?m)^timestamp=(\S+) level=\w+ run=(\w+) message=)re"
                                  uR"re((?:"creating instance" directory="?(.*?)"?$|loop session\.id=(\w+)))re");
    QList<Run> runs;
    QHash<QString, qsizetype> places;
    // Reads at most the last 2 MiB (2 << 20 bytes). Loop lines whose run has not been opened
    // within that stretch are skipped.
    for (const QRegularExpressionMatch &line : event->globalMatch(QString::fromUtf8(Files::lastBytes(path, 2 << 20)))) {
        const QString name = line.captured(2), sessionId = line.captured(4);
        if (sessionId.isEmpty() && !places.contains(name)) {
            places.insert(name, runs.size());
            runs << Run{QDateTime::fromString(line.captured(1), Qt::ISODateWithMs), line.captured(3)};
        } else if (!sessionId.isEmpty() && places.contains(name)) {
            // Moves a known session to the front: [ses_1, ses_2] becomes [ses_2, ses_1] after a
            // line for ses_2.
            QStringList &ids = runs[places.value(name)].sessionIds;
            ids.removeOne(sessionId);
            ids.prepend(sessionId);
        }
    }
    return runs;
}
