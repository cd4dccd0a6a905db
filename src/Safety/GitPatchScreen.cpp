#include "Safety/GitPatchScreen.h"

#include "Platform/Text.h"
#include "Safety/ForbiddenPlaces.h"

using namespace Qt::StringLiterals;

/// Git quotes a name as in C, `"b/caf\303\251"`, and puts a tab behind one with blanks.
static QString unquoted(QString name)
{
    if (name.endsWith(u'\t'))
        name.chop(1);
    if (name.size() < 2 || !name.startsWith(u'"'))
        return name;
    const QByteArray text = name.sliced(1).chopped(1).toUtf8();
    QByteArray bytes;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || ++i == text.size()) {
            bytes += text[std::min(i, text.size() - 1)];
        } else if (const qsizetype control = QByteArrayView("abtnvfr").indexOf(text[i]); control >= 0) {
            bytes += char('\a' + control);
        } else if (text[i] >= '0' && text[i] <= '3') {
            bytes += char(text.mid(i, 3).toInt(nullptr, 8));
            i += 2;
        } else {
            bytes += text[i];
        }
    }
    return QString::fromUtf8(bytes);
}

QString GitPatchScreen::withoutSecrets(const QString &output, const QString &workTree)
{
    const ForbiddenPlaces forbidden;
    QStringList kept;
    bool isInHeader = false;
    bool isSecret = false;
    for (const QString &line : output.split(u'\n')) {
        if (line.startsWith("diff --"_L1)) {
            isInHeader = true;
            isSecret = false;
        } else if (isInHeader && Text::startsWithAny(line, {u"--- ", u"+++ "})) {
            const QString name = unquoted(line.sliced(4));
            isSecret =
                isSecret || (name != "/dev/null"_L1 && forbidden.secretPathReason(workTree + u'/' + name.mid(2)));
        } else if (isInHeader && line.startsWith("@@"_L1)) {
            isInHeader = false;
            if (isSecret) {
                kept << u"(changes not shown: blocked file)"_s;
                continue;
            }
        } else if (!isInHeader && isSecret) {
            if (line.isEmpty() || Text::startsWithAny(line, {u"@@", u" ", u"+", u"-", u"\\"}))
                continue;
            isSecret = false;
        }
        kept << line;
    }
    return kept.join(u'\n');
}

QString GitPatchScreen::harmlessComplaints(const QString &errors)
{
    QStringList kept;
    for (const QString &line : errors.split(u'\n', Qt::SkipEmptyParts)) {
        const bool isHarmless = Text::startsWithAny(
            line,
            {u"fatal: not a git repository (or any", u"warning: Not a git repository.", u"fatal: ambiguous argument '",
             u"fatal: bad revision '", u"fatal: Needed a single revision", u"fatal: your current branch '",
             u"fatal: this operation must be run in a work tree", u"fatal: detected dubious ownership"});
        kept << (isHarmless ? line : u"(further messages of git not shown)"_s);
    }
    kept.removeDuplicates();
    return kept.join(u'\n');
}
