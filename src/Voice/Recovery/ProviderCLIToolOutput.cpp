/*
 * Recovers one tool call when a reply holds a call as text or the user's last message is a plain
 * request for a folder or file. `textRecovery` leaves a CLI's event output alone, prefers the call
 * written in the reply, falls back to `callAskedFor`, and passes the result through `markForCard`.
 * That sets the mark which `isRecovered` later looks for in the arguments. If no call is found,
 * the content comes back unchanged.
 */
#include "Voice/Recovery/ProviderCLIToolOutput.h"

#include "Language/Utterance.h"
#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Voice/Recovery/WrittenToolCall.h"

#include <QFileInfo>

using namespace ProviderCLIToolOutput;
using namespace Qt::StringLiterals;

// Checked when a written call is recovered and again when its mark is read. `edit`, which
// `WrittenToolCall` also knows, is left out and so never recovered.
constexpr QStringView textRecoveryAllowlist[] = {u"read_file", u"list_dir", u"grep", u"write_file", u"create_folder"};
constexpr auto recoveredMark = "__bh_recovered"_L1;
constexpr qsizetype longestRequest = 239;
constexpr qsizetype longestName = 80;
constexpr qsizetype longestContent = 4000;

static QString latestUserText(const QList<BrainMessage> &messages)
{
    static const Expression heading(uR"(\A\s*## USER\h*\R)");
    for (qsizetype index = messages.size() - 1; index >= 0; --index) {
        if (messages[index].role == BrainMessage::Role::User)
            return QString(messages[index].text).remove(heading);
    }
    return {};
}

static QString absoluteHomePath(const QString &path)
{
    const Folders &folders = Platform::current().folders;
    if (path == u'~' || path.startsWith("~/"_L1))
        return folders.home + path.sliced(1);
    // Another user's home isn't looked up: `~notes/a` becomes a path `~notes/a` inside this home.
    if (path.startsWith(u'~'))
        return folders.home + u'/' + path;
    const QString first = path.section(u'/', 0, 0);
    // In `Documents/a.md` the first part is `Documents`; if that is a known folder, its real path
    // replaces the part and `/a.md` stays.
    const auto known = UserFolders::shared().named(first);
    return known ? *known + path.sliced(first.size()) : path;
}

/// A request that is only "make a folder called Reports" or "create a file named plan.md in documents". With more
/// words, such as "with our plan" or "in harbour", the brain must do it.
static std::optional<WrittenToolCall> callAskedFor(const QString &request)
{
    static const Phrase folderRequest =
        u"(make|create|add|mkdir) [me] [a|an] [new|empty] (folder|directory) (called|named) {name}"
        " [(on|in|under|at|to) [my|the] {user-folder} [folder|directory]]";
    static const Phrase fileRequest = u"(create|make|write) [me] [a|an] [new|empty] [text] file (called|named) {name}"
                                      " [(on|in|under|at|to) [my|the] {user-folder} [folder|directory]]";
    static const Phrase more = u"(with|in|on|at|to|under|and|that|which|containing|for|from)";
    if (Text::isLongerThan(request, longestRequest) || request.contains(u'?'))
        return std::nullopt;
    const Utterance said(request);
    const auto folder = said.takenBy(folderRequest);
    const auto match = folder ? folder : said.takenBy(fileRequest);
    QString name = match.words("name"_L1).trimmed();
    // Quotes show where the name ends, so "Notes for May" may hold a word that, unquoted, would
    // mean a longer request.
    const bool isQuoted = name.size() > 2 && name.front() == name.back() && u"\"'"_s.contains(name.front());
    if (isQuoted)
        name = name.sliced(1).chopped(1).trimmed();
    const bool isNoName =
        Text::isAmong(name.toLower(), {u"folder", u"directory", u"file", u"a", u"the", u"new", u"my"});
    if (name.isEmpty() || Text::isLongerThan(name, longestName) || name.contains(u'/') || isNoName
        || (!isQuoted && more.in(name)))
        return std::nullopt;

    // Singular and plural both fit, and a request without a place means the desktop.
    const QString place = match.words("userfolder"_L1).toLower();
    const QString parent = place.startsWith("document"_L1) ? u"Documents"_s
        : place.startsWith("download"_L1)                  ? u"Downloads"_s
                                                           : u"Desktop"_s;
    if (QFileInfo::exists(absoluteHomePath(parent) + u'/' + name)) // the reply may say so
        return std::nullopt;
    if (folder)
        return WrittenToolCall{u"nl_folder"_s, u"create_folder"_s, {{"name"_L1, name}, {"parent"_L1, parent}}};
    return WrittenToolCall{
        u"nl_file"_s, u"write_file"_s, {{"path"_L1, QString(parent + u'/' + name)}, {"content"_L1, ""_L1}}};
}

/// Puts in the whole path, which the approval card shows to the user.
static ParsedCall markForCard(WrittenToolCall call)
{
    if (call.name == "create_folder"_L1 || call.name == "write_file"_L1) {
        const auto key = call.name == "write_file"_L1 ? "path"_L1 : "parent"_L1;
        call.arguments[key] = absoluteHomePath(call.arguments[key].toString());
    }
    call.arguments[recoveredMark] = true;
    return {call.id, call.name, QString::fromUtf8(Json::text(call.arguments))};
}

Recovery ProviderCLIToolOutput::textRecovery(const QString &content, const QList<BrainMessage> &messages)
{
    if (WrittenToolCall::isCLIEventOutput(content))
        return {content, {}};
    auto call = WrittenToolCall::singleWholeReplyCall(content);
    // A call to a tool outside the list counts as none. A reply that ends with a question waits
    // for the user's answer, so the request isn't acted on behind it.
    if (!call || !Text::isAmong(call->name, textRecoveryAllowlist))
        call = content.trimmed().endsWith(u'?') ? std::nullopt : callAskedFor(latestUserText(messages));
    if (!call
        || (call->name == "write_file"_L1
            && Text::isLongerThan(call->arguments.value("content"_L1).toString(), longestContent)))
        return {content, {}};
    // The content is empty, so that the call replaces the written text rather than following it.
    return {{}, {markForCard(*call)}};
}

bool ProviderCLIToolOutput::hasRunnable(const QList<ChatCompletionsClient::ToolCall> &calls)
{
    // One usable name among several calls is enough; an empty name or `unknown` doesn't count.
    return std::ranges::any_of(calls,
                               [](const auto &call) { return !call.name.isEmpty() && call.name != "unknown"_L1; });
}

bool ProviderCLIToolOutput::isRecovered(const QString &tool, const QJsonObject &args)
{
    // `toBool` gives false for all but a JSON true, so the text "true" is no mark.
    return args[recoveredMark].toBool() && Text::isAmong(tool.toLower(), textRecoveryAllowlist);
}
