#include "Platform/Linux/Organizer/MarkdownNotes.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"

#include <QDirIterator>
#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static Note noteIn(const QFileInfo &file)
{
    const QString firstLine =
        QString::fromUtf8(Files::firstBytes(file.filePath(), 4096)).section(u'\n', 0, 0).trimmed();
    return {.id = file.filePath(),
            .name = firstLine.startsWith("# "_L1) ? firstLine.sliced(2) : file.completeBaseName(),
            .folder = file.dir().dirName(),
            .changed = file.lastModified()};
}

QList<Note> MarkdownNotes::all() const
{
    QList<QFileInfo> files;
    for (QDirIterator walk(m_root, {u"*.md"_s}, QDir::Files, QDirIterator::Subdirectories); walk.hasNext();)
        files << walk.nextFileInfo();
    std::ranges::sort(files, std::greater(),
                      [](const QFileInfo &file) { return std::pair(file.lastModified(), file.filePath()); });
    QList<Note> notes;
    for (const QFileInfo &file : std::as_const(files))
        notes << noteIn(file);
    return notes;
}

QString MarkdownNotes::text(const Note &note) const
{
    return QString::fromUtf8(Files::firstBytes(note.id, 1'000'000));
}

Result<Note, NotesError> MarkdownNotes::create(const QString &name, const QString &body, const QString &folder)
{
    // Names may hold "../" or the like. So the folder's is only compared, and of the note's only letters and digits are
    // used.
    QDir place(m_root);
    for (const QString &subfolder : place.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (subfolder.compare(folder, Qt::CaseInsensitive) == 0)
            place.setPath(m_root + u'/' + subfolder);
    }
    static const Expression neitherLetterNorDigit(uR"([^\p{L}\p{N}]+)");
    const QString words = QString(name).replace(neitherLetterNorDigit, u" "_s).left(48).trimmed().replace(u' ', u'-');
    const QString stem = place.filePath(m_platform.clock->now().toLocalTime().toString(u"yyyy-MM-dd-HHmmss-") + words);

    static std::mutex oneAtATime;
    const std::scoped_lock lock(oneAtATime);
    QString path = stem + ".md"_L1;
    for (int number = 2; QFileInfo::exists(path); ++number)
        path = u"%1-%2.md"_s.arg(stem, QString::number(number));
    const QString title = name.simplified();
    const QString text = body == title ? QString() : body + u'\n'; // the heading says it already
    const auto written = Files::replace(path, u"# %1\n\n%2"_s.arg(title, text).toUtf8(), Files::Readers::OwnerOnly);
    if (!written)
        return NotesError{written.error().sentence};
    return noteIn(QFileInfo(path));
}

/// "- ", "  * ", "3. ", "- [x] "
static const Expression itemMark(uR"((?m)^([ \t]*)(?:[-*+]|(\d+)[.)]) (?:\[[ xX]\] )?)");

/// The mark for one more item of the list with which the text ends; empty if it ends with none. A list within the last
/// item doesn't count.
static QString nextMark(const QString &text)
{
    QRegularExpressionMatch last;
    for (const auto &mark : itemMark->globalMatch(text.section(u"\n\n"_s, -1))) {
        if (!last.hasMatch() || mark.capturedLength(1) <= last.capturedLength(1))
            last = mark;
    }
    QString next = last.captured().replace(u"[x]"_s, u"[ ]"_s, Qt::CaseInsensitive);
    if (last.hasCaptured(2))
        next.replace(last.captured(2), QString::number(last.captured(2).toInt() + 1));
    return next;
}

/// If the note ends with a list, the lines become further items of it; but not a text with a form of its own.
Result<std::monostate, NotesError> MarkdownNotes::append(const Note &note, const QString &text)
{
    static const Expression ownForm(uR"((?m)^(?:\s|$|#|```|[-*+] |\d+[.)] ))"); // paragraphs, headings, code, a list
    const auto before = Files::read(note.id);
    if (!before)
        return NotesError{u"The note could not be read."_s};
    const bool isCrLf = before->contains("\r\n");
    QString whole = QString::fromUtf8(*before).remove(u'\r').trimmed();
    const qsizetype end = whole.size() + 1;
    const QString lines = text.trimmed();
    const bool isPlain = !lines.contains(ownForm);
    for (const QString &line : lines.split(u'\n'))
        whole += u'\n' + (isPlain ? nextMark(whole) : QString()) + line;
    QByteArray added = (whole.sliced(end) + u'\n').toUtf8();
    if (!before->isEmpty() && !before->endsWith('\n'))
        added.prepend('\n');
    if (isCrLf)
        added.replace("\n", "\r\n");
    const auto written = Files::replace(note.id, *before + added);
    if (!written)
        return NotesError{written.error().sentence};
    return std::monostate();
}

NoteWindow MarkdownNotes::show(const std::optional<Note> &note)
{
    const Windows &windows = *m_platform.windows;
    const QString path = note ? note->id : m_root;
    // The folder's name may stand in the title of some other window, so only new windows count for it. A note's name is
    // unique, and its window may have been open already.
    const QList<DesktopWindow> before = note ? QList<DesktopWindow>() : windows.all();
    if (!QDir().mkpath(m_root) || !m_platform.opener->open(QUrl::fromLocalFile(path)))
        return NoteWindow::None;
    const QString name = QFileInfo(path).completeBaseName(); // editors and file managers have it in their titles
    const auto shows = [&](const DesktopWindow &window) {
        const bool isOld = std::ranges::any_of(before, [&window](const DesktopWindow &each) {
            return each.id == window.id && each.title == window.title;
        });
        return window.title.contains(name) && (!isOld || window.id == windows.active());
    };
    const auto limit = qEnvironmentVariableIsSet("WAYLAND_DISPLAY") ? 0s : 5s; // Wayland's windows can't be seen
    const bool isSeen = holdsWithin(limit, [&] { return std::ranges::any_of(windows.all(), shows); });
    return isSeen ? NoteWindow::Seen : NoteWindow::NotSeen;
}
