/*
 * Cuts a project's raw name down to what one would say: the part before the first separator, then
 * the last folder of a path, then that without its id and its leading folder names.
 */
#include "Sessions/Questions/SessionVoiceControl.h"

#include "Safety/OutsideText.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString SessionVoiceControl::friendlyProject(const QString &projectName)
{
    static const QRegularExpression separator(u"[·•|]"_s);
    static const QRegularExpression folderPrefixes(u"^(?:(?:Desktop|Documents|Developer|Projects)-)+"_s);
    // "seed-list-3fa9c2d1". An id has a digit; words like "facade" have none, and stay.
    static const QRegularExpression trailingId(uR"([-_ ](?=[a-fA-F]*\d)[0-9a-fA-F]{6,}(?:-[0-9a-fA-F]{4,})*$)"_s);

    QString name = OutsideText::oneLine(projectName)
                       .section(separator, 0, 0)
                       .trimmed()
                       .section(u'/', -1, -1, QString::SectionSkipEmpty);
    // Prefixes go as a run, so "Documents-Projects-lantern" becomes "lantern", but "Projects"
    // alone has no hyphen after it and stays.
    name = name.remove(trailingId).remove(folderPrefixes).trimmed();
    return name.isEmpty() ? u"an untitled project"_s : name;
}
