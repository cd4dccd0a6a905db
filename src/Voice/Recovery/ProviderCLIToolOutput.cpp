#include "Voice/Recovery/ProviderCLIToolOutput.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Voice/Recovery/WrittenToolCall.h"

using namespace ProviderCLIToolOutput;
using namespace Qt::StringLiterals;

constexpr QStringView textRecoveryAllowlist[] = {u"read_file", u"list_dir", u"grep", u"write_file", u"create_folder"};
constexpr auto recoveredMark = "__bh_recovered"_L1;
constexpr qsizetype longestRequest = 239;
constexpr qsizetype longestName = 80;
constexpr qsizetype longestContent = 4000;

static QString latestUserText(const QList<BrainMessage> &messages)
{
    // The turn after an approval must find the same call again, or the user's yes would do nothing.
    static const Expression heading(uR"((?s)\A\s*(?:## TOOL RESUME\n.*\n)?## USER\h*\R)");
    for (qsizetype index = messages.size() - 1; index >= 0; --index) {
        if (messages[index].role == BrainMessage::Role::User)
            return QString(messages[index].text).remove(heading);
    }
    return {};
}

static bool isImperative(const QString &lower)
{
    return !Text::startsWithAny(lower.trimmed(), {u"how ", u"what ", u"why ", u"when "}) && !lower.contains(u'?');
}

static std::optional<QString> calledName(const QString &request)
{
    static const Expression quoted(uR"((?i)(?:called|named)\s+["']([^"']+)["'])");
    static const Expression bare(uR"((?i)(?:called|named)\s+(.+?)(?:\s+on\b|\s+in\b|\s+under\b|\s+at\b|$))");
    static const Expression punctuation(uR"(\A["'.,]+|["'.,]+\z)");
    const QRegularExpressionMatch inQuotes = quoted->match(request);
    const QString name =
        (inQuotes.hasMatch() ? inQuotes : bare->match(request)).captured(1).trimmed().remove(punctuation);
    const bool isNoName = Text::isAmong(
        name.toLower(),
        {u"folder", u"directory", u"file", u"a", u"the", u"new", u"my", u"desktop", u"documents", u"downloads"});
    if (name.trimmed().isEmpty() || Text::isLongerThan(name, longestName) || name.contains(u'/') || isNoName)
        return std::nullopt;
    return name.trimmed();
}

static QString parentFolder(const QString &lower)
{
    if (lower.contains("document"_L1))
        return u"Documents"_s;
    return lower.contains("download"_L1) ? u"Downloads"_s : u"Desktop"_s;
}

/// "Make a folder called Reports", "create a file named plan.md in documents".
static std::optional<WrittenToolCall> callAskedFor(const QString &request)
{
    if (Text::isLongerThan(request, longestRequest))
        return std::nullopt;
    const QString lower = request.toLower();
    const auto name = calledName(request);
    if (!name || !isImperative(lower))
        return std::nullopt;
    const QString parent = parentFolder(lower);
    if (Text::containsAny(lower, {u"folder", u"directory"})) {
        if (Text::containsAny(lower, {u"make", u"create", u"add", u"mkdir"}))
            return WrittenToolCall{u"nl_folder"_s, u"create_folder"_s, {{"name"_L1, *name}, {"parent"_L1, parent}}};
    } else if (lower.contains("file"_L1) && Text::containsAny(lower, {u"create", u"make", u"write"})) {
        const QString path = parent + u'/' + *name;
        return WrittenToolCall{u"nl_file"_s, u"write_file"_s, {{"path"_L1, path}, {"content"_L1, ""_L1}}};
    }
    return std::nullopt;
}

static QString absoluteHomePath(const QString &path)
{
    const Folders &folders = Platform::current().folders;
    if (path == u'~' || path.startsWith("~/"_L1))
        return folders.home + path.sliced(1);
    if (path.startsWith(u'~'))
        return folders.home + u'/' + path;
    const QString first = path.section(u'/', 0, 0);
    const auto known = UserFolders::shared().named(first);
    return known ? *known + path.sliced(first.size()) : path;
}

/// The card shows the user the whole path.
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
    if (!call || !Text::isAmong(call->name, textRecoveryAllowlist))
        call = callAskedFor(latestUserText(messages));
    if (!call
        || (call->name == "write_file"_L1
            && Text::isLongerThan(call->arguments.value("content"_L1).toString(), longestContent)))
        return {content, {}};
    return {{}, {markForCard(*call)}};
}

bool ProviderCLIToolOutput::hasRunnable(const QList<ChatCompletionsClient::ToolCall> &calls)
{
    return std::ranges::any_of(calls,
                               [](const auto &call) { return !call.name.isEmpty() && call.name != "unknown"_L1; });
}

bool ProviderCLIToolOutput::isRecovered(const QString &tool, const QJsonObject &args)
{
    return args[recoveredMark].toBool() && Text::isAmong(tool.toLower(), textRecoveryAllowlist);
}
