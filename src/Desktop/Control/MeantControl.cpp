#include "Desktop/Control/MeantControl.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Control/AlikeControls.h"
#include "Desktop/Control/CaptionedField.h"
#include "Desktop/Control/DesktopScene.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"

#include <QSet>

#include <functional>
#include <tuple>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;

constexpr int leastOfLabel = 70; ///< else the words merely occur in it
constexpr qsizetype mostSuggested = 6;
constexpr qsizetype mostRowsNamed = 30;
constexpr int mostMatches = 300;

namespace {

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

/// The lowest comes first. A window often has the title of one of its buttons, and a caption or a table's heading that
/// of a field. A menu that can be seen, such as "Tools", may hold a switch of that name for a tool bar.
int pressRank(const Match &match)
{
    const QString &role = match.node.role;
    if (DesktopAXPolicy::isStrongControl(role))
        return role == "AXMenuItem"_L1 && !match.isShowing ? 2 : 0;
    if (role == "AXMenu"_L1 && match.isShowing)
        return 1;
    if (DesktopAXPolicy::isWindow(role))
        return 6;
    if (role == "AXStaticText"_L1 || !DesktopAXPolicy::isInteractive(role))
        return 5;
    return Text::isAmong(role, {u"AXRow", u"AXCell"}) ? 4 : 3;
}

/// A text in which the word merely occurs: a click there would do nothing, or move the caret.
bool isOnlyMentioned(const Match &match)
{
    return match.node.score < leastOfLabel
        && Text::isAmong(match.node.role, {u"AXStaticText", u"AXTextArea", u"AXHeading", u"AXGroup", u"AXUnknown"});
}

/// A tab only shows something, and Chromium adds the memory that it takes to its title.
bool isWholeLabel(const Match &match)
{
    return match.node.score >= (match.node.role == "AXTab"_L1 ? leastOfLabel : DesktopAXPolicy::leastOfWholeLabel);
}

/// Leaves those that are called `label`, and no more than that: "Delete all" is another order than "Delete", to which
/// the user has said yes, and "Last name" is not the field "Name". If none is left, the brain is told what there is.
std::optional<MacActionResult> keepWholeLabels(DesktopAXService::Matches &matches, const DesktopGuard &tool,
                                               const QString &label)
{
    QStringList others;
    for (const Match &match : std::as_const(matches)) {
        const QString kind = match.node.role == "AXCheckBox"_L1 ? u"the check box "_s : QString();
        if (const QString other = kind + u"“%1”"_s.arg(match.node.label.simplified()); !others.contains(other))
            others << other;
    }
    matches.removeIf(std::not_fn(isWholeLabel));
    if (!matches.isEmpty() || others.isEmpty() || !matches.isWhole)
        return {};
    return tool.failed(u"There is %1, but no “%2”."_s.arg(others.mid(0, mostSuggested).join(u", "_s), label),
                       u"If one of them is meant, name it by its whole label."_s);
}

struct LastMenu
{
    std::optional<AccessibleElement> menu;
};

bool isInMenuMeant(const Match &match, const std::optional<AccessibleElement> &last)
{
    if (!Text::isAmong(match.node.role, {u"AXMenu", u"AXMenuItem"}))
        return false;
    const QList<AccessibleElement> boxes = controls().boxesAround(match.element);
    const AccessibleDetails box = controls().details({boxes.value(0)}).constFirst();
    const bool isInMenu = box.role == "AXMenu"_L1;
    const int level = isInMenu && box.title.isEmpty() ? 1 : 0; // Qt has a box between a menu and its items
    return (isInMenu && match.isShowing) || last == boxes.value(level);
}

/// "Receipts" below "Move To" is not the folder of that name. A click beside an open menu would only close it.
QCoro::Task<QList<Match>> menuFirst(QList<Match> matches)
{
    const auto last = Platform::current().shared<LastMenu>().menu;
    const QList<Match> ofMenu = co_await Background::ResultOf([matches, last] {
        QList<Match> found;
        std::ranges::copy_if(matches, std::back_inserter(found),
                             [&last](const Match &match) { return isInMenuMeant(match, last); });
        return found;
    });
    co_return ofMenu.isEmpty() ? matches : ofMenu;
}

/// The button of a hidden tool bar has a twin in the menus, which can be reached, and so has a list's cell that takes
/// no place.
Match bestToPress(QList<Match> matches, bool exact)
{
    const auto isWithinReach = [](const Match &match) {
        const bool hasPlace = match.node.frame || match.node.role != "AXCell"_L1;
        return (match.isShowing && hasPlace) || match.node.role == "AXMenuItem"_L1;
    };
    if (exact) // all fit equally well
        stableSort(matches, [&](const Match &match) { return std::tuple(!isWithinReach(match), pressRank(match)); });
    const Match &best = matches.first();
    const auto twin = std::ranges::find_if(matches, isWithinReach); // "Replace…" for a hidden "Replace"
    return isWithinReach(best) || twin == matches.end() ? best : *twin;
}

/// "Ann's" has the word "Ann" here, and not "Anns" as for `Utterance`.
QStringList wordsOf(const QString &text)
{
    static const Expression between(uR"([^\p{L}\p{N}]+)");
    return text.toLower().split(between, Qt::SkipEmptyParts);
}

/// Where a row has the words that name it. "Delete all" must not mean a row in which an "all" occurs.
enum class Named { Anywhere, AtBeginning };

/// The rows that `name` means: "Bob", "in the row Bob" or "(Bob)". All its words must stand there, but for those that
/// only say "in the row". A row that has no other word comes before those that have more.
QStringList rowsMeant(const QStringList &rows, const QString &name, Named where)
{
    const auto has = [](const QStringList &words) {
        return [&words](const QString &word) { return words.contains(word); };
    };
    QStringList words = wordsOf(name);
    const QStringList inAnyRow = wordsOf(rows.join(u' '));
    words.removeIf([&](const QString &word) {
        return !inAnyRow.contains(word)
            && Text::isAmong(word, {u"in", u"the", u"row", u"line", u"for", u"of", u"from", u"to", u"with", u"s"});
    });
    QStringList meant, exactly;
    for (const QString &row : rows) {
        const QStringList itsWords = wordsOf(row);
        const bool isNamed = where == Named::AtBeginning ? itsWords.mid(0, words.size()) == words
                                                         : std::ranges::all_of(words, has(itsWords));
        if (words.isEmpty() || !isNamed)
            continue;
        meant << row;
        if (std::ranges::all_of(itsWords, has(words)))
            exactly << row;
    }
    return exactly.isEmpty() ? meant : exactly;
}

/// `best`, unless others are called the same: then the one in whose row `row` stands.
QCoro::Task<Result<Match, MacActionResult>> theOneMeant(QList<Match> matches, Match best, QString row,
                                                        DesktopGuard tool, Named where = Named::Anywhere)
{
    const QString label = best.node.label.trimmed();
    const auto place = [](const Match &match) { // in a page, the user can scroll to each of them
        return match.isInPage ? std::tuple(true, true, true)
                              : std::tuple(false, match.isShowing, match.node.frame.has_value());
    };
    matches.removeIf([&](const Match &match) {
        // GTK 4 puts a button of the same name into each menu's button.
        const bool isItsPart = match.node.path.startsWith(best.node.path + u'.');
        return isItsPart || match.node.label.trimmed() != label || match.node.role != best.node.role
            || match.window != best.window || place(match) != place(best);
    });
    const bool onlyOpens = best.node.role == "AXMenu"_L1;
    if (row.isEmpty() && (matches.size() < 2 || onlyOpens))
        co_return best;
    if (matches.size() < 2) {
        co_return tool.failed(u"There is only one “%1” now, and nothing tells whether it is in “%2”."_s.arg(label, row),
                              u"If it is meant, call it “%1”."_s.arg(label));
    }
    QList<AccessibleElement> alike;
    for (const Match &match : std::as_const(matches))
        alike << match.element;
    QStringList rows =
        co_await Background::ResultOf([alike, label] { return AlikeControls::rowsOf(controls(), alike, label); });
    for (qsizetype index = rows.size() - 1; index > 0 && best.node.role == "AXMenuItem"_L1; --index) {
        if (rows[index].isEmpty() || rows.indexOf(rows[index]) == index)
            continue;
        rows.removeAt(index); // LibreOffice has its menu bar twice
        alike.removeAt(index);
        matches.removeAt(index);
    }
    if (matches.size() < 2 && row.isEmpty())
        co_return best;
    const QStringList meant = rowsMeant(rows, row, where);
    if (meant.size() == 1) {
        Match match = matches[rows.indexOf(meant.first())];
        match.node.label = u"%1, in “%2”"_s.arg(label, row);
        co_return match;
    }
    if (row.isEmpty()) { // each tab has its own "Close", and who names none means the one in front
        const auto inFront =
            co_await Background::ResultOf([alike] { return AlikeControls::inFrontTab(controls(), alike); });
        if (inFront)
            co_return matches[*inFront];
    }
    const QSet<QString> different(rows.begin(), rows.end());
    QStringList names;
    for (const QString &each : rows) {
        if (!each.isEmpty() && rows.count(each) == 1 && names.size() < mostRowsNamed)
            names << u"%1, in “%2”"_s.arg(label, each);
    }
    if (names.isEmpty()) {
        co_return tool.failed(u"There are %1 “%2”, and nothing tells them apart."_s.arg(matches.size()).arg(label),
                              u"Ask the user to click the right one himself."_s);
    }
    QString advice = u"Call the one that is meant just like that. In the quotes, some of the words will do."_s;
    if (rows.contains(QString()) || different.size() < rows.size())
        advice += u" Nothing tells the others apart: if one of them is meant, ask the user to click it himself."_s;
    co_return tool.failed(u"There is more than one “%1”: %2"_s.arg(label, names.join(u" · "_s)), advice);
}

MacActionResult notFoundInTime(const DesktopGuard &guard, const QString &label)
{
    return guard.failed(u"“%1” was not found in time: not all controls could be read."_s.arg(label),
                        u"It may still be there. Close what is open besides, or retry."_s);
}

/// Looks twice if need be: a control is missed while its program draws it anew.
QCoro::Task<DesktopAXService::Matches> lookFor(DesktopAXService::Search search)
{
    const DesktopAXService::Matches matches = co_await DesktopAXService::find(search);
    if (!matches.isWhole || std::ranges::any_of(matches, isWholeLabel))
        co_return matches;
    co_await Platform::current().clock->sleep(200ms);
    co_return co_await DesktopAXService::find(search);
}

QCoro::Task<DesktopAXService::Matches> findToPress(DesktopMacTools::Click click)
{
    DesktopAXService::Matches matches = co_await lookFor({.text = click.text,
                                                          .appName = click.app,
                                                          .role = click.role,
                                                          .exact = click.exact,
                                                          .maxResults = mostMatches});
    matches.removeIf(isOnlyMentioned);
    co_return matches;
}

/// A field comes before its caption, which has the same label.
int fieldRank(const QString &role)
{
    if (Text::isAmong(role, {u"AXIncrementor", u"AXComboBox", u"AXDateTimeArea"}))
        return 0;
    return role == "AXStaticText"_L1 ? 1 : role.contains("Text"_L1) ? 0 : 2;
}

/// Mail programs open their address book by the "To:" beside the field.
bool isButtonAsCaption(const Match &match)
{
    return match.node.role == "AXButton"_L1 && match.node.label.trimmed().endsWith(u':');
}

bool isNoField(const Match &match)
{
    return Text::isAmong(match.node.role, {u"AXMenu", u"AXMenuItem", u"AXTab"})
        || DesktopAXPolicy::isWindow(match.node.role)
        || (DesktopAXPolicy::isStrongControl(match.node.role) && !isButtonAsCaption(match));
}

QCoro::Task<DesktopAXService::Matches> findToFill(QString field, QString app)
{
    DesktopAXService::Matches matches = co_await lookFor({.text = field, .appName = app, .maxResults = mostMatches});
    matches.removeIf(isNoField);
    // File dialogs of GTK have a hidden field "Name" besides the one that the user sees.
    stableSort(matches, [](const Match &match) {
        return std::tuple(!match.isShowing, fieldRank(match.node.role), -match.node.score);
    });
    co_return matches;
}

/// The match itself, or in its place the field that a caption stands for or that lies in a box with a list. None if
/// time ran out.
std::optional<Match> placeToWrite(Match match, const QString &app)
{
    CaptionedField::Found found;
    if (match.node.role == "AXStaticText"_L1 || isButtonAsCaption(match))
        found = CaptionedField::find(controls(), DesktopAXService::walkThrough(match.pid, app), match.node);
    else if (!match.node.role.startsWith("AXText"_L1))
        found.field = CaptionedField::within(controls(), match.element);
    const bool isOfSheet = DesktopAXPolicy::cellAddress(match.node.label).has_value();
    if (match.node.role == "AXCell"_L1 && !found.field && !isOfSheet) // many forms are tables
        found = CaptionedField::find(controls(), DesktopAXService::walkThrough(match.pid, app), match.node);
    if (!found.isWhole)
        return {};
    match.element = found.field.value_or(match.element);
    return match;
}

struct Wanted
{
    QString label;
    QString row = {};
};

/// "Delete, in “Bob: contract”" wants the "Delete" of that row.
Wanted wantedBy(const QString &text)
{
    static const Expression form(uR"((?i)^(.+), in ["“'](.+)["”']$)");
    const QRegularExpressionMatch match = form->match(text);
    return match.hasMatch() ? Wanted{match.captured(1), match.captured(2)} : Wanted{text};
}

using Finder = std::function<QCoro::Task<DesktopAXService::Matches>(QString label)>;

/// "Remove Bob", where no control has that name, is the "Remove" in Bob's row. None if no controls are called so.
QCoro::Task<std::optional<MeantControl::Found>> inNamedRow(QString text, Finder find, DesktopGuard tool)
{
    const QStringList words = wordsOf(text);
    if (words.size() < 2)
        co_return std::nullopt;
    DesktopAXService::Matches matches = co_await find(words.first());
    qsizetype longest = 1; // "Reply to all: Ann" is no "Reply"
    const auto lengthOfBeginning = [&words](const Match &match) {
        const QStringList label = wordsOf(match.node.label);
        return label.size() < words.size() && words.first(label.size()) == label ? label.size() : 0;
    };
    for (const Match &match : std::as_const(matches))
        longest = std::max(longest, lengthOfBeginning(match));
    matches.removeIf([&](const Match &match) { return lengthOfBeginning(match) != longest; });
    if (matches.size() < 2)
        co_return std::nullopt;
    const auto meant =
        co_await theOneMeant(matches, matches.first(), words.mid(longest).join(u' '), tool, Named::AtBeginning);
    if (!meant)
        co_return meant;
    Match match = *meant;
    match.node.label = text;
    co_return MeantControl::Found(match);
}

} // namespace

QString MeantControl::labelIn(QString line)
{
    static const Expression role(uR"(^\s*AX[A-Za-z]+( on| off)?: )");
    return line.remove(role).trimmed();
}

void MeantControl::noteMenu(std::optional<AccessibleElement> menu)
{
    Platform::current().shared<LastMenu>().menu = std::move(menu);
}

QString MeantControl::sheetOf(const AccessibleElement &cell)
{
    const QList<AccessibleElement> boxes = controls().boxesAround(cell);
    const bool isInSheet = std::ranges::any_of(
        boxes, [](const AccessibleElement &box) { return controls().role(box) == "document spreadsheet"_L1; });
    return isInSheet ? controls().name(boxes.constFirst()) : QString();
}

QCoro::Task<bool> MeantControl::isGone(Match match)
{
    co_return co_await Background::ResultOf(
        [element = match.element] { return controls().details({element}).constFirst().role.isEmpty(); });
}

QCoro::Task<Result<Match, MacActionResult>> MeantControl::toPress(DesktopMacTools::Click click, DesktopGuard tool)
{
    const Wanted wanted = wantedBy(click.text);
    click.text = wanted.label;
    DesktopAXService::Matches matches = co_await findToPress(click);
    if (wanted.row.isEmpty() && std::ranges::none_of(matches, isWholeLabel)) {
        const auto find = [click](const QString &label) {
            return findToPress({.text = label, .app = click.app, .role = click.role});
        };
        if (const auto meant = co_await inNamedRow(click.text, find, tool))
            co_return *meant;
    }
    if (const auto others = keepWholeLabels(matches, tool, click.text))
        co_return *others;
    if (matches.isEmpty()) {
        if (const auto silence = co_await DesktopGuard::silence(tool.action.toString(), click.app))
            co_return *silence;
        if (!matches.isWhole)
            co_return notFoundInTime(tool, click.text);
        const QStringList visible = co_await DesktopAXService::labels(click.app, 20);
        co_return tool.failed(
            // The user is told the first line.
            u"“%1” is not there.\nVisible: %2"_s.arg(click.text, visible.join(u" · "_s)),
            u"Try app= for another program or window, or mac_labels. Where that fails, press its keys by bash."_s);
    }
    const QList<Match> reachable = co_await menuFirst(matches);
    const Match best = bestToPress(reachable, click.exact);
    co_return co_await theOneMeant(reachable, best, wanted.row, tool);
}

QCoro::Task<Result<Match, MacActionResult>> MeantControl::toFill(QString text, QString app, DesktopGuard tool)
{
    const auto [field, row] = wantedBy(text);
    const DesktopScene scene = co_await DesktopScene::of(app);
    DesktopAXService::Matches matches = co_await findToFill(field, app);
    if (row.isEmpty() && std::ranges::none_of(matches, isWholeLabel)) {
        const auto find = [app](const QString &label) { return findToFill(label, app); };
        if (const auto meant = co_await inNamedRow(field, find, tool))
            co_return *meant;
    }
    const auto others = keepWholeLabels(matches, tool, field);
    const auto findOnly = [pid = scene.target ? scene.target->pid : 0, field, app] {
        return CaptionedField::onlyNameless(DesktopAXService::walkThrough(pid, app), pid, field);
    };
    if (matches.isEmpty() && scene.target) {
        if (const auto only = co_await Background::ResultOf(findOnly))
            matches << *only;
    }
    if (matches.isEmpty() || !scene.target) {
        if (const auto silence = co_await DesktopGuard::silence(tool.action.toString(), app))
            co_return *silence;
        if (!matches.isWhole)
            co_return notFoundInTime(tool, field);
        if (others)
            co_return *others;
        co_return tool.failed(u"No field matching “%1”."_s.arg(field), u"mac_labels then retry with a closer label."_s);
    }
    const auto meant = co_await theOneMeant(matches, matches.first(), row, tool);
    if (!meant)
        co_return meant.error();
    const auto place = co_await Background::ResultOf([best = *meant, app] { return placeToWrite(best, app); });
    const bool isWords = place && place->element == meant->element && co_await Background::ResultOf([place] {
                             const AccessibleDetails details = controls().details({place->element}).constFirst();
                             return Text::isAmong(details.role, {u"AXStaticText", u"AXCell"}) && !details.isEditable;
                         });
    if (isWords) { // that name the file, as a header does
        if (const auto only = co_await Background::ResultOf(findOnly))
            co_return *only;
    }
    co_return place ? Result<Match, MacActionResult>(*place) : notFoundInTime(tool, field);
}
