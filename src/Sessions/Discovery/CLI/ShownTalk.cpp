#include "Sessions/Discovery/CLI/ShownTalk.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Sessions/Discovery/ScanContext.h"

#include <ranges>

using namespace Qt::StringLiterals;

constexpr int coarseness = 8; // seconds: so exactly is the last key known
constexpr qsizetype shortestPrompt = 8, longestPrompt = 60;

/// Letters and digits: rows are broken anywhere.
static QString gist(const QString &text)
{
    static const Expression rest(uR"([^\p{L}\p{N}]+)");
    return QString(text).remove(rest);
}

/// Empty where it is too short to be told from other words.
static QString lastPrompt(const ShownTalk::Talk &talk)
{
    const auto found =
        std::ranges::find(talk.messages.rbegin(), talk.messages.rend(), true, &SessionChatMessage::isUser);
    const QString prompt = found == talk.messages.rend() ? QString() : gist(found->text).left(longestPrompt);
    return prompt.size() < shortestPrompt ? QString() : prompt;
}

std::optional<QString> ShownTalk::on(const TerminalScreen &screen, const QList<Talk> &talks)
{
    static const Expression emptyTalk(uR"(^\s*(?:┃\s*Ask anything|✓ New session started\s*$))");
    QString shown;
    qsizetype lowest = -1;
    std::optional<QString> name;
    for (const QString &row : screen.rows) {
        if (row.contains(emptyTalk)) {
            lowest = shown.size();
            name = QString();
        }
        shown += gist(row);
    }
    for (const Talk &talk : talks) {
        const QString prompt = lastPrompt(talk);
        const qsizetype place = prompt.isEmpty() ? -1 : shown.lastIndexOf(prompt);
        if (place > lowest) {
            lowest = place;
            name = talk.name;
        }
    }
    return name;
}

std::optional<QString> ShownTalk::of(int pid, const QDateTime &lastWritten, const ScanContext &scan,
                                     const std::function<QList<Talk>()> &talks)
{
    const QDateTime untouchedSince = scan.terminals.untouchedSince({pid});
    if (!untouchedSince.isValid() || untouchedSince <= lastWritten.addSecs(coarseness))
        return std::nullopt;
    const QString key =
        u"%1 %2 %3"_s.arg(pid).arg(untouchedSince.toSecsSinceEpoch()).arg(lastWritten.toMSecsSinceEpoch());
    if (const auto known = scan.caches.shownTalks.find(key))
        return *known;
    const auto screen = scan.terminals.screen({pid});
    const auto shown = screen ? on(*screen, talks()) : std::nullopt;
    if (scan.now > untouchedSince) // else he may still be typing
        scan.caches.shownTalks.store(key, shown);
    return shown;
}
