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

struct Choice
{
    AccessibleElement element;
    QString title;
    bool isShowing;
};

static void addChoices(QList<Choice> &found, const Accessibility &accessibility, const AccessibleElement &box,
                       int depth)
{
    const QList<AccessibleElement> parts = accessibility.someChildren(box, 0, mostChoices);
    const QList<AccessibleDetails> details = accessibility.details(parts);
    for (qsizetype index = 0; index < parts.size() && found.size() < mostChoices; ++index) {
        const AccessibleDetails &part = details[index];
        if (isChoice(part.role))
            found.append({parts[index], part.title, part.isShowing});
        else if (part.childCount > 0 && depth < deepest)
            addChoices(found, accessibility, parts[index], depth + 1);
    }
}

QStringList DropDown::choices(const Accessibility &accessibility, const AccessibleElement &box)
{
    QList<Choice> found;
    addChoices(found, accessibility, box, 1);
    QStringList titles;
    for (const Choice &choice : std::as_const(found))
        titles << choice.title;
    titles.removeAll(QString());
    return titles;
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

static QCoro::Task<bool> becomesChoice(AccessibleElement row)
{
    for (int look = 0; look < mostLooks; ++look) {
        co_await Platform::current().clock->sleep(100ms);
        if (co_await Background::ResultOf([row] { return isShownAlone(*Platform::current().accessibility, row); }))
            co_return true;
    }
    co_return false;
}

/// Chromium takes another choice while its list is closed, unless the box shows none yet.
static std::optional<AccessibleElement> pressInClosed(Accessibility &accessibility, const AccessibleElement &box,
                                                      const QString &choice)
{
    QList<Choice> all;
    addChoices(all, accessibility, box, 1);
    const auto row = std::ranges::find_if(
        all, [&choice](const Choice &each) { return each.title.compare(choice, Qt::CaseInsensitive) == 0; });
    if (row == all.end() || std::ranges::count_if(all, &Choice::isShowing) != 1
        || !accessibility.press(row->element).value_or(false))
        return std::nullopt;
    return row->element;
}

QCoro::Task<bool> DropDown::choose(Match box, QString choice, QString app, std::stop_token stop)
{
    const auto pause = [] { return Platform::current().clock->sleep(100ms); };
    const auto pressed = co_await Background::ResultOf([box, choice, stop] {
        return box.isInPage && !stop.stop_requested()
            ? pressInClosed(*Platform::current().accessibility, box.element, choice.trimmed())
            : std::nullopt;
    });
    if (pressed && co_await becomesChoice(*pressed))
        co_return true;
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
    if (!row)
        co_return false;
    co_return co_await becomesChoice(row->element); // Chromium makes the choice, but leaves its list open
}
