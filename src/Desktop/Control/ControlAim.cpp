#include "Desktop/Control/ControlAim.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Page/PageText.h"
#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

#include <QHash>
#include <QUrl>

#include <ranges>

using namespace Qt::StringLiterals;
using DesktopAXService::Match;

namespace {

struct Shown
{
    Match control;
    std::optional<DesktopMacTools::Cell> at;
    int number = 0; ///< the last has the highest
    QStringList row = {}; ///< what stood in that cell's row before the last press
};

/// The controls that the user was asked about, by their identity.
struct ShownControls
{
    QHash<QString, Shown> all;
    int last = 0;
};

struct PressedCells
{
    std::optional<DesktopMacTools::Cell> last; ///< unless something else was pressed since
    bool isAny = false;
    std::optional<AccessibleElement> usersTab; ///< in which he was before the turn
};

struct Look
{
    QString title; ///< of the window
    QString identity; ///< the window's, and on the next line all that must still be so when the control is pressed
    bool isGone = false;
    bool onlyShows = false;
    QString message = {};
};

/// The entry of a list that has dropped down, which browsers and GTK call a menu.
bool isInDropDown(const QList<AccessibleDetails> &places)
{
    const auto list = std::ranges::find(places, u"AXMenu"_s, &AccessibleDetails::role);
    return std::ranges::find(list, places.end(), u"AXComboBox"_s, &AccessibleDetails::role) != places.end();
}

/// Whether a click selects a row or one of several choices, turns to a tab of a page, or opens another page or section of
/// the same site. "Search" shows something too, and by the desktops' convention "Print…" opens a dialog, as "File" its
/// menu. But behind another tab of an editor lies another text, which would get the user's next words.
bool onlyShows(const QList<AccessibleElement> &boxes, const QList<AccessibleDetails> &places,
               const std::optional<AccessibleElement> &usersTab)
{
    const QUrl page(places.last().url.value_or(QString()));
    const auto place = std::ranges::find_if_not(
        places, [](const AccessibleDetails &box) { return Text::isAmong(box.role, {u"AXStaticText", u"AXGroup"}); });
    // In a mail, the sender says what is called a row.
    if (place == places.end() || !Text::isAmong(page.scheme(), {u"", u"http", u"https"}))
        return false;
    const AccessibleElement &control = boxes[place - places.begin()];
    const bool asksForMore =
        page.isEmpty() && (DesktopAXPolicy::opensMenu(places.first()) || DesktopAXPolicy::opensDialog(place->title));
    if (place->role != "AXLink"_L1)
        return Text::isAmong(place->role, {u"AXRow", u"AXCell", u"AXRadioButton"})
            || (place->role == "AXTab"_L1 && (place->isSelected || control == usersTab || !page.isEmpty()))
            || (place->role == "AXMenuItem"_L1 && isInDropDown(places)) || place->title == "Search"_L1 || asksForMore;
    const QUrl next(Platform::current().accessibility->address(control));
    return !page.isEmpty() && next.scheme() == page.scheme() && next.authority() == page.authority()
        && (!next.fragment().isEmpty() || !next.matches(page, QUrl::RemoveFragment)); // "#" alone may do anything
}

/// What the dialog around the control asks or says. One with fields has little but captions, unless it is described.
QString messageAround(const QList<AccessibleElement> &boxes, const QList<AccessibleDetails> &places)
{
    constexpr qsizetype longest = 500, longestRead = 1000;
    const Accessibility &controls = *Platform::current().accessibility;
    const auto dialog = std::ranges::find_if(places, [&](const AccessibleDetails &box) {
        const bool isDescribed = !box.title.isEmpty() && !box.description.isEmpty();
        return box.role == "AXDialog"_L1 // Firefox calls its own a group
            || (box.role == "AXGroup"_L1 && isDescribed && controls.landmarks(boxes.first()).contains("dialog"_L1));
    });
    if (dialog == places.end())
        return {};
    if (!dialog->description.isEmpty())
        return Text::clippedLine(dialog->description, longest);
    PageText text(controls, longestRead);
    text.readMessage(boxes[dialog - places.begin()]);
    const bool hasFields = std::ranges::any_of(
        text.controls(), [](const HudSurfaceActPolicy::Control &control) { return control.role != "link"_L1; });
    return text.isCut() || hasFields ? QString() : Text::clippedLine(text.lines().join(u' '), longest);
}

/// The message is for the card, and takes a while to read in a large dialog.
QCoro::Task<Look> lookAt(Match match, std::optional<DesktopMacTools::Cell> at, bool isAgreed)
{
    const auto usersTab = Platform::current().shared<PressedCells>().usersTab;
    co_return co_await Background::ResultOf([match, at, isAgreed, usersTab] {
        const Accessibility &controls = *Platform::current().accessibility;
        const QList<AccessibleDetails> details = controls.details({match.element, match.window});
        const QList<AccessibleElement> boxes =
            QList{match.element} + controls.boxesAround(match.element, Accessibility::Outermost::Taken);
        const QList<AccessibleDetails> places = controls.details(boxes);
        const QString &title = details.last().title;
        const AccessibleDetails &control = details.first();
        // A press that was to tick a box would clear it again, but a radio button stays on.
        const bool isOn = control.isTicked == true && control.role != "AXRadioButton"_L1;
        const QStringList marks{
            control.role,
            isOn ? u"on"_s : QString(),
            match.node.label,
            control.title,
            DesktopAXPolicy::lastingTitle(title),
            places.last().url.value_or(QString()),
            places.last().url ? boxes.last().path : QString(), // loaded anew, a form has lost what was filled in
            control.role == "AXCell"_L1 ? MeantControl::sheetOf(match.element) : QString(),
            at ? at->address + u' ' + at->sheet : QString(),
        };
        return Look{title, match.window.path + u'\n' + marks.join(u'\t').simplified(), control.role.isEmpty(),
                    onlyShows(boxes, places, usersTab), isAgreed ? QString() : messageAround(boxes, places)};
    });
}

bool isCell(const Shown &shown)
{
    return shown.control.node.role == "AXCell"_L1;
}

/// What stands in the first cells of a row; empty if it can't be read.
QStringList textsOf(const AccessibleElement &table, int row)
{
    constexpr int columns = 12;
    const Accessibility &controls = *Platform::current().accessibility;
    QStringList texts;
    for (int column = 0; column < columns; ++column) {
        const auto cell = controls.cell(table, row, column);
        const auto text = cell ? controls.text(*cell) : std::nullopt;
        if (!text)
            return {};
        texts << text->value;
    }
    return texts;
}

/// By the identities of the controls that are to be pressed for a cell.
QHash<QString, QStringList> rowsOf(const QHash<QString, Shown> &shown)
{
    QHash<std::pair<QString, int>, QStringList> read;
    QHash<QString, QStringList> rows;
    for (const auto &[identity, each] : shown.asKeyValueRange()) {
        if (!each.at || isCell(each))
            continue;
        for (const QString &corner : each.at->address.split(u':')) {
            const auto address = DesktopAXPolicy::cellAddress(corner);
            const std::pair place(each.at->table.path, address ? address->first : -1);
            if (!read.contains(place))
                read[place] = textsOf(each.at->table, place.second);
            rows[identity] << read[place];
        }
    }
    return rows;
}

/// The user may have written in it since.
bool isSameRow(const QStringList &before, const QStringList &now)
{
    if (before.size() != now.size() || before.join(QString()).isEmpty())
        return before == now;
    const auto indexes = std::views::iota(qsizetype(0), before.size());
    return std::ranges::all_of(indexes, [&](qsizetype at) { return before[at].isEmpty() || before[at] == now[at]; });
}

/// Before a press, which may move the rows that other cards are about: a yes to those holds only if the last one has moved
/// none. Who fills in a cell moves none.
QCoro::Task<> dropMoved(QStringList agreed)
{
    auto &shown = Platform::current().shared<ShownControls>().all;
    const auto rows = co_await Background::ResultOf([all = shown] { return rowsOf(all); });
    const bool isFill = std::ranges::any_of(agreed, [&](const QString &each) { return isCell(shown.value(each)); });
    for (const auto &[identity, row] : rows.asKeyValueRange()) {
        const auto each = shown.find(identity);
        if (each == shown.end())
            continue;
        const bool mayMove = !isFill && !agreed.contains(identity); // two rows are deleted by the same press twice
        const QStringList before = std::exchange(each->row, mayMove ? row : QStringList());
        if ((!before.isEmpty() && !isSameRow(before, row)) || (mayMove && row.isEmpty()))
            shown.erase(each);
    }
}

} // namespace

bool ControlAim::noteCell(const DesktopMacTools::Cell &cell)
{
    auto &pressed = Platform::current().shared<PressedCells>();
    pressed.last = cell;
    return !std::exchange(pressed.isAny, true);
}

bool ControlAim::noteTab(const AccessibleElement &former)
{
    std::optional<AccessibleElement> &tab = Platform::current().shared<PressedCells>().usersTab;
    const bool isFirst = !tab;
    tab = tab.value_or(former);
    return isFirst;
}

void ControlAim::noteOtherSelection()
{
    Platform::current().shared<PressedCells>().last.reset();
}

std::optional<ControlAim::CellsOfDialog> &ControlAim::cellsOfDialog()
{
    struct Shared
    {
        std::optional<CellsOfDialog> cells;
    };
    return Platform::current().shared<Shared>().cells;
}

void ControlAim::noteTurnEnd()
{
    Platform::current().shared<PressedCells>() = {};
    KeyFocus::shared().noteTurnEnd();
}

QCoro::Task<MeantControl::Found> ControlAim::agreedOrFound(std::optional<Match> agreed, Finding find)
{
    if (agreed && !co_await MeantControl::isGone(*agreed))
        co_return *agreed;
    co_return co_await find();
}

QCoro::Task<DesktopMacTools::Aim> ControlAim::at(Finding find, DesktopScene scene, DesktopGuard tool,
                                                 QStringList agreed)
{
    constexpr int mostShown = 500; // a card may be about a whole column
    auto &[shown, last] = Platform::current().shared<ShownControls>();
    std::optional<DesktopMacTools::Cell> at = Platform::current().shared<PressedCells>().last;
    if (!agreed.isEmpty())
        co_await dropMoved(agreed);
    for (const QString &identity : std::as_const(agreed)) {
        const auto before = shown.contains(identity) ? std::optional(shown[identity]) : std::nullopt;
        at = before ? before->at : std::nullopt;
        const Look now = before ? co_await lookAt(before->control, at, true) : Look();
        if (before && now.identity == identity) {
            co_return DesktopMacTools::Target{
                .window = {scene.windowName(now.title), identity}, .control = before->control, .at = at};
        }
    }
    MeantControl::Found found = co_await find();
    if (at && found && found->window != at->window)
        at.reset();
    Look now = found ? co_await lookAt(*found, at, !agreed.isEmpty()) : Look();
    if (now.isGone) { // some pages build all their controls anew when anything changes, even a clock
        found = co_await find();
        now = found ? co_await lookAt(*found, at, !agreed.isEmpty()) : Look();
    }
    if (!found)
        co_return found.error();
    if (!agreed.isEmpty()) { // the page may have been drawn anew since the user said yes
        const auto same = std::ranges::find(agreed, now.identity.section(u'\n', 1),
                                            [](const QString &before) { return before.section(u'\n', 1); });
        if (same == agreed.end()) {
            co_return tool.failed(u"“%1” or its window has changed since the user said yes, so nothing was done."_s.arg(
                                      found->node.label),
                                  u"Tell the user what is there now."_s);
        }
        now.identity = *same;
    }
    shown.insert(now.identity, {*found, at, ++last});
    shown.removeIf([oldest = last - mostShown](const auto &each) { return each->number <= oldest; });
    if (agreed.isEmpty() && !now.onlyShows)
        noteOtherSelection();
    co_return DesktopMacTools::Target{.window = {scene.windowName(now.title), now.identity, now.message},
                                      .control = *found,
                                      .onlyShows = now.onlyShows,
                                      .at = at};
}
