#include "Desktop/Control/DropDown.h"

#include "Desktop/Control/ControlPress.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using DesktopAXService::Matches;

constexpr int mostChoices = 600;
constexpr int deepest = 3;
constexpr int mostLooks = 8;

static bool isChoice(QStringView role)
{
    return Text::isAmong(role, {u"AXMenuItem", u"AXRow", u"AXCell"});
}

static void addChoices(QStringList &found, const Accessibility &accessibility, const AccessibleElement &box, int depth)
{
    const QList<AccessibleElement> parts = accessibility.someChildren(box, 0, mostChoices);
    const QList<AccessibleDetails> details = accessibility.details(parts);
    for (qsizetype index = 0; index < parts.size() && found.size() < mostChoices; ++index) {
        const AccessibleDetails &part = details[index];
        if (isChoice(part.role))
            found << part.title;
        else if (part.childCount > 0 && depth < deepest)
            addChoices(found, accessibility, parts[index], depth + 1);
    }
}

QStringList DropDown::choices(const Accessibility &accessibility, const AccessibleElement &box)
{
    QStringList found;
    addChoices(found, accessibility, box, 1);
    found.removeAll(QString());
    return found;
}

/// A page may show the same word elsewhere, in a table say.
static QCoro::Task<Matches> shown(QString choice, QString app)
{
    Matches matches =
        co_await DesktopAXService::find({.text = choice, .appName = app, .exact = true, .maxResults = 30});
    matches.removeIf([](const Match &match) { return !match.isShowing || !isChoice(match.node.role); });
    co_return matches;
}

static QCoro::Task<std::optional<Match>> shownBesides(QList<Match> before, QString choice, QString app)
{
    const QList<Match> now = co_await shown(choice, app);
    const auto fresh = std::ranges::find_if(now, [&before](const Match &match) {
        return std::ranges::find(before, match.element, &Match::element) == before.end();
    });
    co_return fresh == now.end() ? std::nullopt : std::optional(*fresh);
}

/// The closed boxes of Chromium go on to show their choice, and nothing else of the list.
static bool isShownAlone(const Accessibility &accessibility, const AccessibleElement &row)
{
    const QList<AccessibleElement> around = accessibility.boxesAround(row);
    if (around.isEmpty())
        return false;
    const QList<AccessibleDetails> rows =
        accessibility.details(accessibility.someChildren(around.first(), 0, mostChoices));
    return accessibility.details({row}).constFirst().isShowing
        && std::ranges::count_if(rows, &AccessibleDetails::isShowing) == 1;
}

QCoro::Task<bool> DropDown::choose(Match box, QString choice, QString app, std::stop_token stop)
{
    const auto pause = [] { return Platform::current().clock->sleep(100ms); };
    const QList<Match> before = co_await shown(choice, app);
    const ControlPress::Outcome opening = co_await ControlPress::press(box, stop);
    if (opening != ControlPress::Outcome::Pressed && opening != ControlPress::Outcome::Clicked)
        co_return false;
    const WindowId window = Platform::current().windows->active();
    std::optional<Match> row;
    for (int look = 0; look < mostLooks && !row && !stop.stop_requested(); ++look) {
        co_await pause();
        row = co_await shownBesides(before, choice, app);
    }
    if (row)
        co_await ControlPress::press(*row, stop);
    for (int look = 0; look < mostLooks && row; ++look) {
        co_await pause(); // the closed box may show the choice too
        const Matches now = co_await shown(choice, app);
        if (now.isWhole && std::ranges::find(now, row->element, &Match::element) == now.end())
            co_return true;
    }
    if (Platform::current().windows->active() == window) // the list is still open, and has the keyboard
        std::ignore = Platform::current().keys->postChord({Key::escape});
    for (int look = 0; look < mostLooks && row; ++look) {
        co_await pause(); // Chromium makes the choice, but leaves its list open
        if (co_await Background::ResultOf(
                [element = row->element] { return isShownAlone(*Platform::current().accessibility, element); }))
            co_return true;
    }
    co_return false;
}
