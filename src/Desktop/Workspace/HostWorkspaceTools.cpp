#include "Desktop/Workspace/HostWorkspaceTools.h"

#include "Desktop/Workspace/DesktopVisibility.h"
#include "Desktop/Workspace/KeptCopy.h"
#include "Desktop/Workspace/LineReader.h"
#include "Desktop/Workspace/ShownKeys.h"
#include "Desktop/Workspace/WorkspaceGrep.h"
#include "Platform/Expression.h"
#include "Platform/Result.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/FileText.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Tools/BrainTool.h"

#include <mutex>

using namespace Qt::StringLiterals;
using namespace HostWorkspaceTools;

constexpr qint64 mostEntries = 80;
constexpr qint64 mostLines = 400;
constexpr qint64 mostMatches = 40;
constexpr qsizetype mostCharactersRead = 20'000; // the tool loop would cut off much more than that
constexpr qsizetype mostCharactersWritten = 200'000;

static MacActionResult failed(const QString &tool, const QString &reason)
{
    return MacActionResult::failed(tool, reason);
}

static std::optional<qint64> intArg(const QJsonValue &value)
{
    constexpr double largest = 1e15;
    if (value.isDouble())
        return qint64(std::clamp(value.toDouble(), -largest, largest));
    return Text::toWholeNumber(value.toString());
}

static std::optional<bool> boolArg(const QJsonValue &value)
{
    const QString text = value.toString().toLower();
    if (value.isBool() || Text::isAmong(text, {u"true", u"1", u"false", u"0"}))
        return value.toBool(text == "true"_L1 || text == "1"_L1);
    return std::nullopt;
}

/// Whatever is not from 1 to `most` counts as `most`.
static qint64 countArg(const QJsonValue &value, qint64 most)
{
    const qint64 count = intArg(value).value_or(most);
    return count >= 1 && count <= most ? count : most;
}

static QString pathArg(const QJsonObject &args)
{
    return args["path"_L1].toString();
}

/// What a brain has been shown of the files as they stand, or has written there. It sends a file back whole, so anything
/// else in it would be gone. At the next request, it is only told that it has read them.
class KnownFiles
{
public:
    void noteRead(const std::stop_token &request, const QString &file, const std::optional<FileStamp> &stamp,
                  qint64 firstLine, qint64 lastLine, bool isEnd)
    {
        const std::scoped_lock lock(m_guard);
        Known &known = at(request, file);
        if (known.stamp != stamp)
            known = {request, file, stamp.value_or(FileStamp())};
        if (firstLine > known.lines + 1)
            return;
        known.lines = std::max(known.lines, lastLine);
        known.isRead |= isEnd;
    }
    void noteWritten(const std::stop_token &request, const QString &file, const std::optional<FileStamp> &stamp)
    {
        const std::scoped_lock lock(m_guard);
        at(request, file) = {request, file, stamp.value_or(FileStamp()), 1, true, true};
    }
    void noteShown(const std::stop_token &request)
    {
        const std::scoped_lock lock(m_guard);
        for (Known &known : m_all) {
            if (known.request == request)
                known.isWhole = known.isRead;
        }
    }
    bool isWhole(const std::stop_token &request, const QString &file, const FileStamp &now)
    {
        const std::scoped_lock lock(m_guard);
        const Known &known = at(request, file);
        return known.isWhole && known.stamp == now;
    }
    void forget(const std::stop_token &request, const QString &file)
    {
        const std::scoped_lock lock(m_guard);
        m_all.removeIf([&](const Known &known) { return known.request == request && known.file == file; });
    }

private:
    struct Known
    {
        std::stop_token request;
        QString file;
        FileStamp stamp = {};
        qint64 lines = 0; ///< from the first one on
        bool isRead = false; ///< to its end
        bool isWhole = false; ///< and the brain has been shown that
    };

    Known &at(const std::stop_token &request, const QString &file)
    {
        constexpr qsizetype most = 200;
        const auto known = std::ranges::find_if(
            m_all, [&](const Known &each) { return each.file == file && each.request == request; });
        if (known != m_all.end())
            return *known;
        if (m_all.size() == most)
            m_all.removeFirst();
        m_all << Known{request, file};
        return m_all.last();
    }

    std::mutex m_guard;
    QList<Known> m_all;
};

static KnownFiles knownFiles;

static MacActionResult listDir(const QJsonObject &args, const QString &workspace)
{
    const QString path = resolve(pathArg(args), workspace);
    if (const auto refusal = deny(path))
        return failed(u"list_dir"_s, *refusal);
    const MacActionResult listing = DesktopVisibility::listPath(path);
    if (listing.status == MacActionResult::Status::Failed)
        return failed(u"list_dir"_s, listing.detail);
    const QString entries = listing.detail.section(u'\n', 0, countArg(args["max_entries"_L1], mostEntries));
    return {.action = u"list_dir"_s, .detail = path + u'\n' + entries};
}

static MacActionResult readFile(const QJsonObject &args, const QString &workspace, const ToolDeadline &deadline)
{
    if (pathArg(args).trimmed().isEmpty())
        return failed(u"read_file"_s, u"path required"_s);
    const QString path = resolve(pathArg(args), workspace);
    if (const auto refusal = deny(path))
        return failed(u"read_file"_s, *refusal);
    const qint64 start = std::max<qint64>(1, intArg(args["offset"_L1]).value_or(1));
    const qint64 limit = std::clamp<qint64>(intArg(args["limit"_L1]).value_or(mostLines), 1, mostLines);

    const auto stamp = FileStamp::of(path);
    LineReader lines(path, deadline);
    for (qint64 number = 1; number < start && lines.next(); ++number) {
    }
    QByteArray window;
    qint64 count = 0;
    qsizetype characters = 0;
    bool hasMore = false;
    for (std::optional<QByteArray> line; (line = lines.next()); ++count) {
        if (count == 0 && lines.isInKey())
            return failed(u"read_file"_s, u"line %1 is in the middle of a private key: begin above it"_s.arg(start));
        characters += QString::fromUtf8(*line).size() + 1;
        hasMore = count == limit || (count > 0 && characters > mostCharactersRead);
        if (hasMore)
            break;
        window += count == 0 ? *line : '\n' + *line;
    }
    if (lines.hasFailed())
        return failed(u"read_file"_s, "cannot read "_L1 + path);
    if (window.contains('\0')) // in UTF-16, keys would not be known as such
        return failed(u"read_file"_s, path + " is no text, or in UTF-16"_L1);

    QString text = FileText::decoded(window);
    if (Text::isLongerThan(text, mostCharactersRead)) // a single line
        text = Text::first(text, mostCharactersRead) + u"\n…truncated"_s;
    else
        knownFiles.noteRead(deadline.stop, realPath(path), stamp, start, start - 1 + count, !hasMore);
    ShownKeys::note(realPath(path), text);
    const QString place = u"%1 lines %2–%3"_s.arg(path, QString::number(start), QString::number(start - 1 + count));
    const QString rest = hasMore ? u" (there are more)"_s : QString(); // else a model writes the file anew without them
    return {.action = u"read_file"_s, .detail = place + rest + u'\n' + text};
}

/// Returns what went wrong. Then the file is as it was before, though a full disk may first have taken a part.
static QString appendTo(const QString &path, QByteArrayView content)
{
    QFile file(path);
    if (!file.open(QIODevice::Append | QIODevice::ExistingOnly | QIODevice::Unbuffered))
        return file.errorString();
    const qint64 sizeBefore = file.size();
    while (!content.isEmpty()) {
        const qint64 written = file.write(content.data(), content.size());
        if (written <= 0) {
            const QString problem = file.errorString();
            file.resize(sizeBefore);
            return problem;
        }
        content = content.sliced(written);
    }
    return {};
}

/// Returns what went wrong.
static QString store(const QString &path, const QByteArray &content, bool append)
{
    const QFileInfo old(path);
    if (old.exists() && !old.isFile())
        return path + " is not a regular file"_L1;
    if (append && old.exists())
        return appendTo(path, content);
    const auto written = Files::replace(path, content);
    return written ? QString() : written.error().sentence;
}

/// What to append so that the rest of the file is not spoilt: on a line of its own, if it doesn't go on with the last one
/// as ", milk" does, and in the file's encoding. None if that encoding can't hold it.
static std::optional<QByteArray> addition(const FileText::Form &form, QString content)
{
    static const Expression goingOn(uR"(\A(?:[\s,]|\z))");
    const bool isWholeLines = content.endsWith(u'\n') && !content.startsWith(u'\n') && !content.startsWith(u'\r');
    if (form.isLineOpen && (isWholeLines || !content.contains(goingOn)))
        content.prepend(u'\n');
    return form.encoded(content);
}

/// In the form of the old file, which other programs may rely on.
static QByteArray replacement(const FileText::Form &form, const QString &content)
{
    const QString whole =
        form.hasMark && !content.startsWith(QChar::ByteOrderMark) ? QChar::ByteOrderMark + content : content;
    return form.encoded(whole).value_or(whole.toUtf8());
}

/// Whoever writes the whole file anew seldom thinks of the end of its last line.
static QString withLastLineEnd(const QString &content, const QString &place, const FileText::Form &form)
{
    const bool isMissing =
        QFileInfo(place).size() > 0 && !form.isLineOpen && !content.isEmpty() && !content.endsWith(u'\n');
    return isMissing ? content + u'\n' : content;
}

namespace {

struct Write
{
    QString path; ///< as the brain has named it
    QString place; ///< the real path, which was judged: Qt would follow links by rules of its own
    QByteArray bytes;
    std::optional<FileStamp> old = {}; ///< of the file that is there
    bool append = false;
    bool hasWindowsLines = false;
};

} // namespace

/// Puts the keys back where the brain has written "[redacted-…]" in their place. None if such a sign stands for no key
/// that the brain was shown.
static std::optional<QString> withKeys(const QString &content, const QString &place)
{
    if (!content.contains("[redacted"_L1, Qt::CaseInsensitive))
        return content;
    constexpr qint64 most = 4 << 20;
    SecretText::Blanks known = ShownKeys::forFile(place);
    known.insert(SecretText::blanksOf(FileText::decoded(Files::firstBytes(place, most))));
    return SecretText::restored(content, known);
}

/// By its name. A program that opens such a file would find no document in a text.
static bool isDocument(const QString &path)
{
    return Text::isAmong(QFileInfo(path).suffix().toLower(),
                         {u"pdf", u"docx", u"doc", u"odt", u"rtf", u"xlsx", u"xls", u"ods", u"pptx", u"ppt", u"odp"});
}

/// Checks all that can be known before the file is written.
static Result<Write, MacActionResult> prepared(const QJsonObject &args, const QString &workspace,
                                               const std::stop_token &request,
                                               const std::optional<FileStamp> &agreed = {})
{
    if (pathArg(args).trimmed().isEmpty())
        return failed(u"write_file"_s, u"path required"_s);
    QString content = args["content"_L1].toString();
    if (const qsizetype characters = Text::count(content); characters > mostCharactersWritten) {
        return failed(u"write_file"_s,
                      u"too large for the notch (%1 chars).\n"
                      "Hand multi-file / big writes to a live agent via continue_session."_s.arg(characters));
    }
    const QString path = resolve(pathArg(args), workspace);
    if (const auto refusal = deny(path))
        return failed(u"write_file"_s, *refusal);
    if (args["__bh_recovered"_L1].toBool() && QFileInfo::exists(path)) // it was found in the text of a reply
        return failed(u"write_file"_s, path + " already exists. This recovered write only creates new files."_L1);

    const bool append = boolArg(args["append"_L1]).value_or(false);
    if (const QFileInfo old(path); !args["content"_L1].isString() && !append && old.isFile() && old.size() > 0)
        return failed(u"write_file"_s, u"content required"_s);
    const QString place = realPath(path);
    if (isDocument(place))
        return failed(u"write_file"_s, path + " would be no document: only text can be written, as in .md or .txt"_L1);
    const auto old = FileStamp::of(place);
    FileText::Form form = FileText::Form::of(place);
    if (form.encoding == FileText::Form::Binary) // a picture or a document, which text would spoil
        return failed(u"write_file"_s, path + " is no text, or in UTF-16, so it was left as it is"_L1);
    const bool losesText = !append && old && old->size > 0;
    if (losesText && (agreed.value_or(*old) != *old || !knownFiles.isWhole(request, place, *old))) {
        return MacActionResult::failed(
            u"write_file"_s, path + " was left as it is, as not all that it holds has been read"_L1,
            u"Read all of it by read_file as it stands now, and send that with your change, or take another name"_s);
    }
    if (!append && content.startsWith("#!"_L1))
        form.hasWindowsLines = false; // no script runs with them
    if (!append)
        content = withLastLineEnd(content, place, form);
    const std::optional<QString> whole = withKeys(content, place);
    if (!whole) {
        return failed(
            u"write_file"_s,
            u"nothing was written. “[redacted-…]” stands for a key that you weren't shown. Read the file that "
            "has it with read_file, and copy these signs exactly. No key goes into another project: "
            "leave its place empty there, and tell the user to fill it in"_s);
    }
    const std::optional<QByteArray> bytes = append ? addition(form, *whole) : replacement(form, *whole);
    if (!bytes)
        return failed(u"write_file"_s, u"the file is in an encoding that can't hold this text"_s);
    return Write{path, place, *bytes, old, append, form.hasWindowsLines};
}

static MacActionResult writeFile(const QJsonObject &args, const QString &workspace, const std::stop_token &request)
{
    const auto write = prepared(args, workspace, request);
    if (!write)
        return write.error();
    const auto kept = write->append ? QString() : KeptCopy::make(write->place, write->bytes);
    if (!kept)
        return failed(u"write_file"_s, u"a copy of the old file could not be made, so it was not replaced"_s);
    if (const QString problem = store(write->place, write->bytes, write->append); !problem.isEmpty()) {
        if (!kept->isEmpty())
            QFile::remove(*kept);
        return failed(u"write_file"_s, problem);
    }
    if (!write->append)
        knownFiles.noteWritten(request, write->place, FileStamp::of(write->place));
    const QString characters = QString::number(Text::count(args["content"_L1].toString()));
    const QString lineEnds = write->hasWindowsLines ? u", with Windows line ends as before"_s : QString();
    const QString copy = kept->isEmpty() ? QString() : ". The old file is kept as "_L1 + KeptCopy::putAway(*kept);
    return {.action = u"write_file"_s,
            .detail = u"%1 (%2 chars)%3%4"_s.arg(write->path, characters, lineEnds, copy),
            .made = write->path};
}

Result<std::optional<FileStamp>, MacActionResult> HostWorkspaceTools::aimToWrite(const QJsonObject &args,
                                                                                 const QString &workspace,
                                                                                 const std::stop_token &request,
                                                                                 const std::optional<FileStamp> &agreed)
{
    const auto write = prepared(args, workspaceFolder(workspace), request, agreed);
    if (!write)
        return write.error();
    return write->old;
}

static MacActionResult grep(const QJsonObject &args, const QString &workspace, const ToolDeadline &deadline)
{
    const WorkspaceGrep::Request request{
        .pattern = args["pattern"_L1].toString(),
        .root = resolve(pathArg(args), workspace),
        .glob = args["glob"_L1].toString(),
        .letterCase = boolArg(args["case_insensitive"_L1]).value_or(true) ? Qt::CaseInsensitive : Qt::CaseSensitive,
        .maxMatches = countArg(args["max_matches"_L1], mostMatches),
        .workspace = workspace,
    };
    if (request.pattern.isEmpty())
        return failed(u"grep"_s, u"pattern required"_s);
    const auto refusal = deny(request.root);
    return refusal ? failed(u"grep"_s, *refusal) : WorkspaceGrep::run(request, deadline);
}

void HostWorkspaceTools::noteShown(const QStringList &cutResults, const std::stop_token &stop)
{
    static const Expression place(uR"(read_file — (.+) lines \d)"); // as `readFile` says it
    for (const QString &result : cutResults) {
        if (const auto match = place->match(result); match.hasMatch())
            knownFiles.forget(stop, realPath(match.captured(1)));
    }
    knownFiles.noteShown(stop);
}

MacActionResult HostWorkspaceTools::execute(const QString &name, const QJsonObject &args, const QString &workspace,
                                            const std::stop_token &stop)
{
    using DesktopVisibility::Hidden;
    const QString tool = name.toLower();
    const BrainTool *record = BrainTools::find(tool);
    const QStringView action = record ? record->name : QStringView();
    const QString folder = workspaceFolder(workspace);
    const ToolDeadline deadline{stop};
    if (action == u"list_dir")
        return listDir(args, folder);
    if (action == u"read_file")
        return readFile(args, folder, deadline);
    if (action == u"write_file")
        return writeFile(args, folder, stop);
    if (action == u"grep")
        return grep(args, folder, deadline);
    if (action == u"desktop_overview")
        return {.action = tool,
                .detail = DesktopVisibility::overview(boolArg(args["include_hidden"_L1]) == true ? Hidden::Included
                                                                                                 : Hidden::LeftOut)};
    return failed(name, u"no such tool"_s);
}
