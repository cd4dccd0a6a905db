#include "Desktop/Workspace/DocumentText.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"

#include <QDir>
#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QString endingOf(const QString &path)
{
    return QFileInfo(path).suffix().toLower();
}

static bool isTable(const QString &path)
{
    return Text::isAmong(endingOf(path), {u"xlsx", u"xls", u"ods"});
}

bool DocumentText::isDocument(const QString &path)
{
    return isTable(path)
        || Text::isAmong(endingOf(path), {u"pdf", u"docx", u"doc", u"odt", u"rtf", u"pptx", u"ppt", u"odp"});
}

/// Returns what went wrong.
static QString run(const QString &program, const QString &package, const QStringList &arguments,
                   const std::stop_token &stop)
{
    const QString found = ChildProcess::find(program);
    if (found.isEmpty())
        return package + " is not installed"_L1;
    const auto finished = ChildProcess::runBlocking({.program = found, .arguments = arguments, .limit = 60s}, stop);
    if (!finished)
        return finished.error().sentence;
    return finished->exitCode == 0 ? QString() : QString::fromUtf8(finished->errors).trimmed().section(u'\n', -1);
}

/// What LibreOffice makes of a document: a PDF, or a file for each table of a spreadsheet.
static Result<QFileInfoList, QString> converted(const QString &path, const QString &folder, const std::stop_token &stop)
{
    // Comma, quotes, UTF-8; values as they are shown, of all tables.
    const QString format =
        isTable(path) ? u"csv:Text - txt - csv (StarCalc):44,34,76,1,,0,false,true,false,false,false,-1"_s : u"pdf"_s;
    const QString made = folder + "/made"_L1;
    // With the user's own profile, a LibreOffice that is open would get the order, and do nothing.
    const QString profile = "-env:UserInstallation="_L1 + QUrl::fromLocalFile(folder + "/profile"_L1).toString();
    const QString problem = run(u"soffice"_s, u"LibreOffice"_s,
                                {profile, u"--headless"_s, u"--convert-to"_s, format, u"--outdir"_s, made, path}, stop);
    if (!problem.isEmpty())
        return problem;
    const QFileInfoList files = QDir(made).entryInfoList(QDir::Files);
    if (files.isEmpty())
        return u"LibreOffice can't open it without a password, or it is damaged"_s;
    return files;
}

/// LibreOffice calls them "budget-2026.csv" after spreadsheet and table.
static QByteArray joined(const QFileInfoList &tables, const QString &spreadsheet)
{
    constexpr qint64 mostOfTable = 16 << 20;
    QByteArray text;
    for (const QFileInfo &table : tables) {
        const QString name = table.completeBaseName().mid(QFileInfo(spreadsheet).completeBaseName().size() + 1);
        text += "Table "_ba + name.toUtf8() + ":\n" + Files::firstBytes(table.filePath(), mostOfTable) + '\n';
    }
    return text;
}

Result<DocumentText::Extracted, QString> DocumentText::extract(const QString &path, const std::stop_token &stop)
{
    Extracted text;
    text.file = text.folder.filePath(u"text"_s);
    QString pdf = path;
    if (endingOf(path) != "pdf"_L1) {
        const auto files = converted(path, text.folder.path(), stop);
        if (!files)
            return files.error();
        if (isTable(path)) {
            const auto written = Files::replace(text.file, joined(*files, path));
            return written ? Result<Extracted, QString>(std::move(text)) : written.error().sentence;
        }
        pdf = files->constFirst().filePath();
    }
    const QString problem = run(u"pdftotext"_s, u"poppler-utils"_s, {u"-layout"_s, pdf, text.file}, stop);
    if (!problem.isEmpty())
        return problem;
    if (Files::firstBytes(text.file, 1 << 20).trimmed().isEmpty())
        return u"it has no text, perhaps only pictures of it"_s;
    return text;
}
