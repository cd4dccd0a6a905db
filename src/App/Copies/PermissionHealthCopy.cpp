/*
 * Words the messages on what keeps Talk and Type from working.
 */
#include "App/Copies/PermissionHealthCopy.h"

#include <QStringList>

using namespace Qt::StringLiterals;

QString PermissionHealthCopy::extraCopiesDetail(const QList<ExtraBrillhavenCopy> &copies)
{
    // Keeps the line short: of five copies three are named, followed by +2 more. With three or
    // fewer nothing is added.
    constexpr qsizetype mostNamed = 3;
    QStringList named;
    for (const ExtraBrillhavenCopy &copy : copies.mid(0, mostNamed))
        named << (copy.isRunning ? u"running "_s : QString()) + InstallPathPolicy::shownPath(copy.path);
    const QString more = copies.size() > mostNamed ? u" +%1 more"_s.arg(copies.size() - mostNamed) : QString();
    return "Talk is blocked. Quit the other copies: "_L1 + named.join("; "_L1) + more;
}

QString PermissionHealthCopy::microphoneDetail()
{
    return u"Talk and Type need the mic."_s;
}
