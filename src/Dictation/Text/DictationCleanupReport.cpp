#include "Dictation/Text/DictationCleanupReport.h"

#include "Dictation/Text/Letters.h"

using namespace Qt::StringLiterals;

DictationCleanupReport DictationCleanupReport::identity(const QString &text, const QString &profileKind)
{
    return {.raw = text, .cleaned = text, .profileKind = profileKind};
}

bool DictationCleanupReport::changed() const
{
    return raw.trimmed() != cleaned.trimmed();
}

QString DictationCleanupReport::summaryLine() const
{
    QStringList phrases;
    if (fillersRemoved > 0)
        phrases << (fillersRemoved == 1 ? u"Removed 1 filler"_s : u"Removed %1 fillers"_s.arg(fillersRemoved));
    if (repeatsCollapsed > 0)
        phrases << u"fixed stutter"_s;
    if (listsStructured)
        phrases << u"structured list"_s;
    if (phrases.isEmpty())
        return changed() ? u"Cleaned transcript"_s : u"No cleanup needed"_s;
    return Letters::withFirstRaised(phrases.join(u" · "));
}
