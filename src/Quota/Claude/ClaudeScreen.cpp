#include "Quota/Claude/ClaudeScreen.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

/// The window that a heading begins, an empty text for any other heading, and none for a line that is no heading.
static std::optional<QString> sectionBegunBy(const QString &line)
{
    // A redraw glues a heading to whatever was printed last.
    static const Expression heading(uR"((?:^(?i:current )|Current ).*$)");
    const QString lower = line.toLower();
    const QString title = heading->match(line).captured().toLower();
    if (title.endsWith("current session"_L1))
        return u"5h"_s;
    if (title.endsWith("current week (all models)"_L1) || title.endsWith("current week"_L1))
        return u"Week"_s;
    if (!title.isEmpty() || lower.contains("what's contributing"_L1) || lower.endsWith("usage credits"_L1)
        || lower == "session"_L1)
        return QString();
    return std::nullopt;
}

QString ClaudeScreen::text(const QByteArray &output)
{
    // Window titles, colours and cursor movements, character sets, and all others
    static const Expression escapeSequence(
        uR"(\x1B\][^\x07\x1B]*(?:\x07|\x1B\\)|\x1B\[[0-?]*[ -/]*[@-~]|\x1B[()][0-9A-Za-z]|\x1B[ -/]*[0-~])");
    return QString::fromUtf8(output).remove(escapeSequence).remove(u'\r');
}

std::optional<ClaudeScreen::AuthStatus> ClaudeScreen::AuthStatus::parse(const QString &screen)
{
    const qsizetype first = screen.indexOf(u'{');
    const qsizetype last = screen.lastIndexOf(u'}');
    if (first < 0 || last < first)
        return std::nullopt;
    AuthStatus status;
    const bool isRead = Json::read(Json::parse(screen.sliced(first, last - first + 1).toUtf8()).toObject(),
                                   "loggedIn"_L1, status.loggedIn, "authMethod"_L1, status.authMethod,
                                   "subscriptionType"_L1, status.subscriptionType, "email"_L1, status.email);
    return isRead ? std::optional(status) : std::nullopt;
}

QList<QuotaWindow> ClaudeScreen::parseWindows(const QString &screen)
{
    static const Expression share(uR"(([0-9]+(?:\.[0-9]+)?)\s*%\s*(used|left|remaining))");
    QMap<QString, QuotaWindow> windows; // "5h" sorts before "Week"
    QString section;
    for (const QStringView raw : screen.tokenize(u'\n')) {
        const QString line = raw.trimmed().toString();
        if (const auto begun = sectionBegunBy(line)) {
            section = *begun;
        } else if (section.isEmpty()) {
            continue;
        } else if (const auto match = share->match(line); match.hasMatch()) {
            if (const double percent = match.captured(1).toDouble(); percent <= 100)
                windows[section] = {section, match.captured(2) == "used"_L1 ? percent : 100 - percent};
        } else if (line.startsWith("resets "_L1, Qt::CaseInsensitive) && windows.contains(section)) {
            windows[section].detail = line;
        }
    }
    return windows.values();
}

bool ClaudeScreen::asksToTrust(const QString &screen, const QString &folder)
{
    const QString questions[] = {"Permission Required: Accessing workspace:\n"_L1 + folder + u'\n',
                                 "Permission Required: Trust this folder?\n> "_L1 + folder + u'\n'};
    return Text::containsAny(screen, questions) && screen.contains("Enter y/n:"_L1);
}
