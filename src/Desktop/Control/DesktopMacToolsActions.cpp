/*
 * Works out which control of another program is meant, then presses or fills it and tells what
 * came of it. The two aims press and write nothing: they name the control, or refuse before the
 * user is asked. The two actions look again unless a match was agreed to, take the user's document
 * out of the way, act, and bring him back to it before they answer. A click for cells of a sheet
 * takes a longer path, which remembers the user's own cell and selects it again, either at once or
 * when the dialog that opened has closed. The cells of that dialog are kept in ControlAim and the
 * state of the keys in KeyFocus, so calls depend on what earlier ones left there.
 */
#include "Desktop/Control/DesktopMacTools.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Control/ControlAim.h"
#include "Desktop/Control/ControlPress.h"
#include "Desktop/Control/DesktopPresence.h"
#include "Desktop/Control/DesktopVerify.h"
#include "Desktop/Control/DropDown.h"
#include "Desktop/Control/FieldEntry.h"
#include "Desktop/Control/MeantControl.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using enum MacActionResult::Status;

namespace {

constexpr int cellsOfRow = 1024; ///< at least: who marks a whole row or column means to go on with it

constexpr DesktopGuard clickGuard{.action = u"mac_click_label",
                                  .trustDetail = u"Accessibility required for AX press / click."};

/// As it is now: a click on a link gives the window another one.
QCoro::Task<QString> titleOf(AccessibleElement window)
{
    co_return co_await Background::ResultOf(
        [window] { return Platform::current().accessibility->details({window}).constFirst().title; });
}

/// A click may have opened the list, but that closes as soon as the user has the keys again.
QCoro::Task<bool> chooseInClosedList(Match entry, QString app, std::stop_token stop)
{
    // Finds the combo box that the entry belongs to. The details come in the order of the boxes,
    // so the position found in one list is used as the index in the other.
    const auto box = co_await Background::ResultOf([entry] {
        const Accessibility &controls = *Platform::current().accessibility;
        const QList<AccessibleElement> boxes = controls.boxesAround(entry.element);
        const QList<AccessibleDetails> details = controls.details(boxes);
        const auto found = std::ranges::find(details, u"AXComboBox"_s, &AccessibleDetails::role);
        return found == details.end() ? std::nullopt : std::optional(boxes[found - details.begin()]);
    });
    if (!box)
        co_return false;
    // The box has no match of its own, so the entry's is borrowed for the window and the rest. It
    // has to be marked as showing, since the entry that it was copied from is not.
    Match list = entry;
    list.element = *box;
    list.node.role = u"AXComboBox"_s;
    list.isShowing = true;
    co_return co_await DropDown::choose(list, entry.node.title, app, stop);
}

// Callers take an empty answer to mean that the element is in no sheet.
QCoro::Task<QString> sheetOf(AccessibleElement cell)
{
    co_return co_await Background::ResultOf([cell] { return MeantControl::sheetOf(cell); });
}

/// The first of "A1:G1", and the last.
QString firstOf(const QString &cells)
{
    return cells.section(u':', 0, 0);
}
// The callers take none as the sign of a single cell: "A7" has nothing after a colon, "A1:G1" has
// G1.
std::optional<std::pair<int, int>> lastOf(const QString &cells)
{
    return DesktopAXPolicy::cellAddress(cells.section(u':', 1));
}

/// How many rows and columns that are.
FieldEntry::Size sizeOf(const QString &cells)
{
    const auto first = DesktopAXPolicy::cellAddress(firstOf(cells)), last = lastOf(cells);
    if (!first || !last)
        return {1, 1};
    // For "A1:G1" one of the two addresses' numbers is the same and the other differs by six, so
    // the size is 1 by 7. The distance is absolute, so "G1:A1" gives the same.
    return {1 + std::abs(last->first - first->first), 1 + std::abs(last->second - first->second)};
}

// The address is handed in, as it may name a range, which the cell alone can't tell. This is also
// called for controls outside a sheet: the name of the sheet is empty then, and without a box
// around it `value(0)` gives an empty element.
QCoro::Task<DesktopMacTools::Cell> cellOf(AccessibleElement cell, QString address, AccessibleElement window)
{
    co_return co_await Background::ResultOf([=] {
        const AccessibleElement table = Platform::current().accessibility->boxesAround(cell).value(0);
        return DesktopMacTools::Cell{address, MeantControl::sheetOf(cell), window, table};
    });
}

/// None if the user has turned to another sheet.
QCoro::Task<std::optional<Match>> find(DesktopMacTools::Cell cell)
{
    const QString itsWindow = co_await titleOf(cell.window); // by now the user may have another one in front
    const auto found = co_await MeantControl::toPress(
        {.text = firstOf(cell.address), .app = itsWindow, .role = u"AXCell"_s, .exact = true}, clickGuard);
    // A title can belong to two windows, and each sheet of a document has its own A7. So both the
    // window and the sheet have to be the ones noted, or the click would act on other data.
    if (!found || found->window != cell.window || co_await sheetOf(found->element) != cell.sheet)
        co_return std::nullopt;
    co_return *found;
}

// Makes the cells the current ones again, so that a command such as "Delete Rows" acts on them.
// False if they weren't found or didn't take the selection; nothing may be pressed for them then.
QCoro::Task<bool> select(DesktopMacTools::Cell cell, std::stop_token stop)
{
    const auto found = co_await find(cell);
    if (!found)
        co_return false;
    const bool isSelected = co_await FieldEntry::selectCells(*found, cell.address, stop); // without the user's pointer
    // Only a single cell may be pressed instead. Pressing the first of "A1:G1" would leave one
    // cell selected where seven are meant, so a range that can't be selected fails here.
    if (isSelected || lastOf(cell.address))
        co_return isSelected;
    const auto outcome = co_await ControlPress::press(*found, stop);
    co_return outcome == ControlPress::Outcome::Pressed || outcome == ControlPress::Outcome::Clicked;
}

// The answer wherever leaveUsersDocument returns false. It takes the guard so that a click and an
// entry each report under their own action.
MacActionResult inFormula(const DesktopGuard &tool)
{
    return tool.failed(u"The user is in the midst of a formula, which would take in what is done elsewhere."_s,
                       u"Ask him to finish it, then retry."_s);
}

/// What he writes next would replace what stands in another cell, or get into another sheet.
QString wayBackTo(const QString &usersPlace)
{
    // The line break keeps this off the first line, which is the one told to the user.
    return u"\nThe user was at %1: press that once you are done, unless he wants to be here."_s.arg(usersPlace);
}

/// The one in front, beside this one, unless they belong to a dialog.
std::optional<std::pair<AccessibleElement, QString>> tabInFront(const AccessibleElement &tab,
                                                                const AccessibleElement &window)
{
    const Accessibility &controls = *Platform::current().accessibility;
    if (controls.details({window}).constFirst().role == "AXDialog"_L1)
        return {};
    // The other tabs are the children of the first box around this one. If the pressed tab is
    // itself the selected one, no other is found and there is no way back to tell.
    const QList<AccessibleElement> tabs = controls.children(controls.boxesAround(tab).value(0));
    const QList<AccessibleDetails> details = controls.details(tabs);
    for (qsizetype index = 0; index < tabs.size(); ++index)
        if (details[index].role == "AXTab"_L1 && details[index].isSelected && tabs[index] != tab)
            return std::pair(tabs[index], details[index].title);
    return {};
}

// Tells `press` that the click is for a dialog opened for cells. The keys are held by
// pressForCells then, so `press` must not leave and return to a field of the user's as well.
enum class For { Itself, CellsOfDialog };

// Finds the control, presses it and describes the outcome. It takes the user out of his document
// but doesn't bring him back; macClickLabel does that after each call. Ok is also returned when a
// menu was only looked into and nothing was pressed.
QCoro::Task<MacActionResult> press(DesktopMacTools::Click click, std::optional<Match> agreed, std::stop_token stop,
                                   For what = For::Itself)
{
    constexpr int mostTries = 3;
    DesktopAXService::Node node;
    AccessibleElement pressed, window;
    // Starts as Gone so that the loop is entered at all.
    auto outcome = ControlPress::Outcome::Gone;
    Windows &windows = *Platform::current().windows;
    // Taken before the press, as a window is known to be new only by its absence here.
    const QList<DesktopWindow> before = windows.all();
    bool opensMenu = false;
    QString usersPlace;
    if (click.at && !co_await select(*click.at, stop)) {
        co_return clickGuard.failed(
            u"%1 of “%2” could not be selected, so nothing was done."_s.arg(click.at->address, click.at->sheet),
            u"See by mac_labels whether the cells are still there, then retry."_s);
    }
    // Only a control that vanished between the look and the press is looked for again, three times
    // at most. Any other outcome ends the loop: one that gave no answer may have been pressed, and
    // a second try could press it twice.
    for (int tries = 0; outcome == ControlPress::Outcome::Gone && tries < mostTries; ++tries) {
        const auto meant =
            co_await ControlAim::agreedOrFound(agreed, [click] { return MeantControl::toPress(click, clickGuard); });
        if (!meant)
            co_return meant.error();
        if (!co_await FieldEntry::leaveUsersDocument(*meant, stop))
            co_return inFormula(clickGuard);
        // Kept outside the loop, as everything that is reported below needs the control of the
        // last try.
        node = meant->node;
        pressed = meant->element;
        window = meant->window;
        opensMenu = co_await Background::ResultOf([element = meant->element] {
            return DesktopAXPolicy::opensMenu(Platform::current().accessibility->details({element}).constFirst());
        });
        // There are three cases: none means that it is pressed like any other control, an empty
        // list that the menu won't tell its entries, and a filled one that these are the answer,
        // without a press.
        const auto items = opensMenu ? co_await ControlPress::lookInto(*meant, stop) : std::nullopt;
        MeantControl::noteMenu(items ? std::optional(meant->element) : std::nullopt);
        if (items && items->isEmpty()) {
            co_return clickGuard.failed(u"The menu “%1” doesn't tell what it offers."_s.arg(node.label),
                                        u"Ask the user to choose in it himself."_s);
        }
        if (items) {
            co_return {Ok, clickGuard.action.toString(),
                       u"Looked into the menu “%1”\nIt stays closed. Press what you need of it: %2"_s.arg(
                           node.label, items->join(u" · "_s))};
        }
        // A cell titled "A7" is one of a sheet and may just be scrolled out of view, so it is
        // pressed as usual. A row, or a cell titled "Red", that isn't showing is an entry of a
        // closed list and has to be chosen through its box.
        const bool isInClosedList = !meant->isShowing && Text::isAmong(node.role, {u"AXRow", u"AXCell"})
            && (node.role == "AXRow"_L1 || !DesktopAXPolicy::cellAddress(node.title)); // a sheet's
        if (isInClosedList && !co_await chooseInClosedList(*meant, click.app, stop))
            co_return clickGuard.failed(u"“%1” is in a list that is closed."_s.arg(node.label),
                                        u"Choose in it with mac_set_field."_s);
        // The user's cell has to be asked for before the press, which moves the selection away
        // from it.
        if (!(co_await sheetOf(pressed)).isEmpty()) {
            usersPlace = co_await Background::ResultOf([pressed] { return FieldEntry::usersCellBeside(pressed); });
        }
        if (node.role == "AXTab"_L1 && !meant->isInPage) {
            const auto former =
                co_await Background::ResultOf([pressed, window] { return tabInFront(pressed, window); });
            // Likewise asked before the press, while the former tab is still in front. It is
            // mentioned only if noteTab agrees.
            if (former && ControlAim::noteTab(former->first))
                usersPlace = u"“%1”"_s.arg(former->second);
        }
        // With cells, pressForCells sees to the user's place before and after, so it isn't left
        // and returned to here.
        const bool isBesideField = !click.at && what != For::CellsOfDialog && !opensMenu && node.role != "AXCell"_L1;
        if (isBesideField) // a dialog that opens takes the keys for a moment
            co_await ControlPress::waitForPauseThere(*meant, stop);
        // Left and returned to within the same try, so that he gets his field back also when the
        // control turns out to be gone and the loop goes round again.
        const auto field = isBesideField ? co_await FieldEntry::leaveUsersField(*meant) : std::nullopt;
        // An entry of a closed list has been chosen above already; it counts as pressed, and
        // pressing it here would be a second action.
        outcome = isInClosedList ? ControlPress::Outcome::Pressed : co_await ControlPress::press(*meant, stop);
        if (isBesideField) {
            // Busy programs drop keys, and browsers tell late where the focus is.
            co_await Platform::current().clock->sleep(KeyFocus::shared().isHoldingKeys() ? 150ms : 0ms);
            co_await FieldEntry::returnToUsersField(field, *meant);
        }
    }
    // Kept apart from the failures below, because "failed" would invite a retry, and that might
    // press it a second time.
    if (outcome == ControlPress::Outcome::NoAnswer)
        co_return clickGuard.unsure(u"“%1” did not answer; it may or may not be pressed."_s.arg(node.label));
    // A control that was still gone after the last try is reported here too, with the advice to
    // bring the app to the front.
    const bool isDisabled = outcome == ControlPress::Outcome::Disabled;
    if (outcome != ControlPress::Outcome::Pressed && outcome != ControlPress::Outcome::Clicked) {
        co_return clickGuard.failed(
            u"“%1” could not be pressed."_s.arg(node.label),
            isDisabled
                ? u"The control is disabled."_s
                : u"Bring the app frontmost and retry. If that fails, something covers it, such as a notification: the user can close that."_s);
    }
    // Done for any control; outside a sheet the name of the sheet is empty and nothing is noted.
    // If noteCell says no, the way back isn't told either.
    const DesktopMacTools::Cell cell = co_await cellOf(pressed, node.title, window);
    if (!cell.sheet.isEmpty() && !ControlAim::noteCell(cell))
        usersPlace.clear();
    const QString method = outcome == ControlPress::Outcome::Pressed ? u"ax_press"_s : u"click_frame"_s;
    // Gives the program a moment to react, so that the capture shows what came after the press and
    // not what was there before.
    co_await Platform::current().clock->sleep(250ms);

    const auto seen = co_await DesktopVerify::capture(u"clicked %1 via %2"_s.arg(click.text, method), click.app);
    const WindowId front = windows.active();
    const bool hasOpened = front && std::ranges::find(before, front, &DesktopWindow::id) == before.end();
    // Any one of the three signs is enough. A title that promises a dialog counts even if no
    // window has come yet, and pressForCells and macClickLabel rely on this note to treat a slow
    // dialog as opened.
    if (opensMenu || hasOpened || DesktopAXPolicy::opensDialog(node.title)) // some take a second to open it
        KeyFocus::shared().noteOpened();
    const QString title = co_await titleOf(window);
    MacActionResult::Evidence evidence = seen.evidence();
    evidence.insert({{u"window"_s, title},
                     {u"label"_s, node.label},
                     {u"role"_s, node.role},
                     {u"method"_s, method},
                     {u"score"_s, QString::number(node.score)}});
    // "Save" may have saved nothing yet, and only asked for a name.
    const bool asks = !seen.labels.filter(u"AXDialog: "_s).isEmpty();
    const QString dialog = asks ? "\nA dialog is open now: "_L1 + seen.labelsPreview() : QString();
    // An opened menu tells its entries only if it has any; otherwise the answer stays without that
    // line.
    const QStringList items = node.role == "AXMenu"_L1
        ? co_await Background::ResultOf([pressed] { return ControlPress::itemsOf(pressed); })
        : QStringList();
    const QString menu = items.isEmpty() ? QString() : "\nIts menu is open now: "_L1 + items.join(u" · "_s);
    // The user is told the first line.
    co_return {Ok, clickGuard.action.toString(),
               u"Clicked “%1”\n[%2] via %3. %4"_s.arg(node.label, node.role, method, seen.summaryLine()) + dialog + menu
                   + (usersPlace.isEmpty() ? QString() : wayBackTo(usersPlace)),
               evidence};
}

/// His own cell is selected again, and none is marked: his next "Return" would go on in the first marked one, where something
/// else stands. Returns how many were.
QCoro::Task<int> leaveCells(ControlAim::CellsOfDialog cells, std::stop_token stop)
{
    // For a single cell such as "A7", when he had no cell of his own, there is nothing to unmark
    // and the answer is 0. The marks are taken away before his cell is selected again, and
    // counted, as pressForCells judges by that number.
    const bool mayBeMarked = cells.his || lastOf(cells.at.address);
    const int marked = !mayBeMarked ? 0 : co_await Background::ResultOf([sheet = cells.at.table] {
        return Platform::current().accessibility->unmarkCells(sheet);
    });
    co_await FieldEntry::returnToUsersCell(cells.his, cells.cell, sizeOf(cells.at.address), stop);
    co_return marked;
}

// A dialog counts only if it belongs to the sheet's process, stands over another window and wasn't
// there before the press. One that the user had open already is thus not mistaken for it.
bool isOpen(const ControlAim::CellsOfDialog &cells)
{
    return std::ranges::any_of(Platform::current().windows->all(), [&](const DesktopWindow &window) {
        return window.ownerPid == cells.cell.pid && window.transientFor
            && std::ranges::find(cells.windows, window.id, &DesktopWindow::id) == cells.windows.end();
    });
}

/// The user may close the dialog himself, also long after the brain's answer.
QCoro::Task<> leaveCellsOnceClosed()
{
    // The first wait gives a slow dialog two seconds to come up, the second has no limit, since
    // the user may leave it open as long as he likes.
    constexpr std::chrono::milliseconds interval = 50ms, timeToOpen = 2s;
    Clock &clock = *Platform::current().clock;
    // A reference to the shared state, read anew at each look. When pressForCells takes the cells
    // out for another click, the waiting ends here and this returns without touching the user's
    // selection.
    std::optional<ControlAim::CellsOfDialog> &dialog = ControlAim::cellsOfDialog();
    const auto end = clock.elapsed() + timeToOpen;
    while (dialog && !isOpen(*dialog) && clock.elapsed() < end)
        co_await clock.sleep(interval);
    while (dialog && isOpen(*dialog))
        co_await clock.sleep(interval);
    if (!dialog)
        co_return;
    // Taken out before anything else is awaited, so that no second waiter puts the same cells
    // back.
    const ControlAim::CellsOfDialog cells = *std::exchange(dialog, std::nullopt);
    KeyFocus &user = KeyFocus::shared();
    user.noteUser();
    std::ignore = co_await FieldEntry::leaveUsersDocument(cells.cell, {});
    co_await ControlPress::holdKeys(cells.cell);
    // His cell is restored only if he is still where the dialog's cells were. With A1:G1, an empty
    // answer or "A1" means that he is; "C9" means that he has moved on by himself, and he is left
    // there unless cells are still marked. The unmarking is done only in that last case.
    const bool isStillThere = co_await Background::ResultOf([cells] {
        const QString now = FieldEntry::usersCellBeside(cells.cell.element);
        return now.isEmpty() || now == firstOf(cells.at.address)
            || Platform::current().accessibility->unmarkCells(cells.at.table) > 0; // "Sort" marks all that it sorts
    });
    if (isStillThere)
        co_await leaveCells(cells, {});
    co_await FieldEntry::returnToUsersDocument();
    // What he typed meanwhile is let through only now that his cell and document are back; earlier
    // it would land in the cells of the dialog.
    co_await user.passKeysOn();
    user.returnToUser();
    user.noteTurnEnd();
}

/// For cells of the user's sheet, or in the dialog that is open for them.
QCoro::Task<MacActionResult> pressForCells(Match cell, DesktopMacTools::Click click, std::optional<Match> agreed,
                                           std::stop_token stop)
{
    KeyFocus &user = KeyFocus::shared();
    if (!co_await FieldEntry::leaveUsersDocument(cell, stop))
        co_return inFormula(clickGuard);
    std::optional<ControlAim::CellsOfDialog> &dialog = ControlAim::cellsOfDialog();
    ControlAim::CellsOfDialog cells;
    // Takes the former dialog's cells out, so that the coroutine waiting for its end doesn't
    // select the user's cell in the midst of this press. They are put back below if a dialog is
    // open afterwards.
    const auto before = std::exchange(dialog, std::nullopt);
    const bool isInDialog = !click.at;
    if (isInDialog) {
        cells = *before;
        co_await ControlPress::holdKeys(cell);
        user.noteUserAgain();
    } else {
        co_await ControlPress::waitForPause(cell, stop);
        cell = (co_await find(*click.at)).value_or(cell); // LibreOffice forgets its cells while he writes
        // Listed before the press: isOpen compares with these windows to tell the new dialog from
        // older ones.
        const QList<DesktopWindow> windows = Platform::current().windows->all();
        cells = {cell, *click.at, co_await FieldEntry::leaveUsersCell(cell, stop), windows};
        // Suppose he was in C9 and a first dialog has selected A1. Then A1 looks like his cell
        // now, though it isn't. The one remembered with the first dialog, C9, is carried over, or
        // he would end up in A1.
        if (before && cells.his
            && cells.his->address == firstOf(before->at.address)) // the other dialog is open for that
            cells.his = before->his;
    }
    MacActionResult result = co_await press(click, agreed, stop, isInDialog ? For::CellsOfDialog : For::Itself);
    if (isOpen(cells) || (!isInDialog && user.hasOpened())) { // some take a second to open it
        dialog = cells;
        co_await user.passKeysOn();
        // Not awaited: the answer goes back at once, while the cells stay selected for as long as
        // the dialog needs them.
        QCoro::connect(leaveCellsOnceClosed(), &user, [] {});
        co_return result;
    }
    const int marked = co_await leaveCells(cells, stop);
    // With cell "A7", pressing something that selects its row marks a thousand cells or more, and
    // leaveCells has just undone that. An Ok would let the brain go on with a selection that no
    // longer exists. With a range named, the marks are expected.
    if (marked >= cellsOfRow && !lastOf(cells.at.address)) {
        result =
            clickGuard.failed(u"“%1” marks cells, but the user's own cell has to be selected again."_s.arg(click.text),
                              u"Name the cells with what is to be done with them, such as cell=A1:G1."_s);
    }
    co_return result;
}

} // namespace

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::aimToClick(Click click, QStringList agreed)
{
    click.text = MeantControl::labelIn(click.text);
    const DesktopScene scene = co_await DesktopScene::of(click.app);
    if (const auto refusal = clickGuard.refusal(scene))
        co_return *refusal;
    // Noted only on the first look. Once the user has agreed, the cells come with the click and
    // aren't to be replaced by a new search.
    if (!click.cell.isEmpty() && agreed.isEmpty()) {
        const auto cell = co_await MeantControl::toPress(
            {.text = firstOf(click.cell), .app = click.app, .role = u"AXCell"_s, .exact = true}, clickGuard);
        if (!cell)
            co_return cell.error();
        // From "A1:G1" the found cell gives "A1" and the rest ":G1". "A1:A1" has the size of one
        // cell, so only "A1" is noted and it counts as single from then on.
        const bool areSeveral = sizeOf(click.cell) != FieldEntry::Size(1, 1);
        const QString rest = areSeveral ? u':' + click.cell.section(u':', 1).trimmed().toUpper() : QString();
        ControlAim::noteCell(co_await cellOf(cell->element, cell->node.title + rest, cell->window));
    }
    co_return co_await ControlAim::at([click] { return MeantControl::toPress(click, clickGuard); }, scene, clickGuard,
                                      agreed);
}

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::aimToFill(QString field, QString app, QStringList agreed,
                                                             QStringList texts)
{
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = FieldEntry::guard.refusal(scene))
        co_return *refusal;
    field = MeantControl::labelIn(field);
    const Aim aim = co_await ControlAim::at(
        [field, app] { return MeantControl::toFill(field, app, FieldEntry::guard); }, scene, FieldEntry::guard, agreed);
    if (!aim)
        co_return aim.error();
    Target target = *aim;
    target.text = co_await FieldEntry::textIn(target.control);
    // Filled only for a text area. It stays empty for other fields, and the checks below use that
    // to tell them apart.
    const QString lines = target.control.node.role == "AXTextArea"_L1 ? target.text : QString();
    // A series may use a search field twice. But a second change to a longer text was made of that before the first.
    const bool isWritten = !lines.isEmpty() || !FieldEntry::hasEntered(target.text);
    // With `texts` of "Berlin", a field that holds "Paris" is refused, while an empty one passes,
    // as nothing would be lost. A one-line field whose text was entered from here passes too.
    const bool isOther = isWritten && !target.text.isEmpty() && !texts.isEmpty() && !texts.contains(target.text);
    if (isOther || FieldEntry::haveChanged(target.control.element, lines))
        co_return FieldEntry::refusalAsChanged(target.control);
    // Who wrote the text is asked only for a filled text area or a cell; other fields never count
    // as holding the user's text.
    const bool mayHold = !lines.isEmpty() || target.control.node.role == "AXCell"_L1;
    target.holdsUsersText = mayHold && co_await FieldEntry::isUsersText(target.control, target.text);
    co_return target;
}

QCoro::Task<MacActionResult> DesktopMacTools::macClickLabel(Click click, std::stop_token stop,
                                                            std::optional<Match> agreed)
{
    click.text = MeantControl::labelIn(click.text);
    if (click.text.isEmpty())
        co_return clickGuard.failed(u"label required"_s);
    const DesktopScene scene = co_await DesktopScene::of(click.app);
    if (const auto refusal = clickGuard.refusal(scene))
        co_return *refusal;
    DesktopAuditLog::append(clickGuard.action.toString(),
                            {{u"label"_s, click.text}, {u"exact"_s, QString::number(click.exact)}});
    DesktopPresence::show();

    const std::optional<ControlAim::CellsOfDialog> &dialog = ControlAim::cellsOfDialog();
    // A click without cells belongs to the open dialog if it goes to the same process as the
    // sheet.
    const bool isInDialog = !click.at && dialog && scene.target && scene.target->pid == dialog->cell.pid;
    // If the cells of `at` aren't found, this stays empty and `press` is called directly. It tries
    // to select them once more and refuses, naming them, if that fails too.
    const auto cell = isInDialog ? std::optional(dialog->cell) : click.at ? co_await find(*click.at) : std::nullopt;
    MacActionResult result =
        cell ? co_await pressForCells(*cell, click, agreed, stop) : co_await press(click, agreed, stop);
    // Must be asked before the return to the user's document, which puts another window in front.
    // A window that is missing from the list afterwards has been hidden by that return.
    const WindowId opened = KeyFocus::shared().hasOpened() ? Platform::current().windows->active() : 0;
    co_await FieldEntry::returnToUsersDocument();
    const QList<DesktopWindow> all = Platform::current().windows->all();
    if (opened && std::ranges::find(all, opened, &DesktopWindow::id) == all.end())
        result.detail +=
            u"\nIt is hidden while the user writes in another document. Ask him to turn to this one: it is "
            "open there, so don't press it again."_s;
    DesktopPresence::show();
    DesktopPresence::scheduleAutoHide(1200ms);
    co_return result;
}

QCoro::Task<MacActionResult> DesktopMacTools::macSetField(QString field, std::optional<QString> value, QString app,
                                                          std::stop_token stop, std::optional<Match> agreed)
{
    using FieldEntry::guard;
    const QString action = guard.action.toString();
    field = MeantControl::labelIn(field);
    if (field.isEmpty())
        co_return guard.failed(u"field label required"_s);
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = guard.refusal(scene))
        co_return *refusal;
    if (!value)
        co_return guard.failed(u"value required"_s);
    // Only the length of the value is logged, not its text.
    DesktopAuditLog::append(action, {{u"field"_s, field}, {u"n"_s, QString::number(Text::count(*value))}});
    DesktopPresence::show();

    const auto find = [field, app] { return MeantControl::toFill(field, app, FieldEntry::guard); };
    auto meant = co_await ControlAim::agreedOrFound(agreed, find);
    if (!meant)
        co_return meant.error();
    if (!co_await FieldEntry::leaveUsersDocument(*meant, stop))
        co_return inFormula(guard);
    auto method = co_await FieldEntry::write(*meant, *value, app, stop);
    // While the user wrote on elsewhere, LibreOffice has forgotten its cell.
    if (!method && !stop.stop_requested() && co_await MeantControl::isGone(*meant)) {
        // Looked for by name and not by what was agreed to, since that element no longer exists.
        // It is taken only in the same window, and the report below is then about the new one.
        const auto again = co_await find();
        if (again && again->window == meant->window) { // else the user is in another sheet by now
            meant = again;
            method = co_await FieldEntry::write(*meant, *value, app, stop);
        }
    }
    // Comes before the error is looked at, so that the user gets his document back after a failure
    // as well.
    co_await FieldEntry::returnToUsersDocument();
    if (!method)
        co_return method.error();
    const auto seen = co_await DesktopVerify::capture("set field "_L1 + field, app);
    const QString label = Text::clippedLine(meant->node.label, 60); // a text without a title is named by its words
    MacActionResult::Evidence evidence = seen.evidence();
    // Asked after the entry, so that the title is the one the window has now.
    const QString title = co_await titleOf(meant->window);
    // Of two sheets, the brain may have meant the one behind.
    evidence.insert({{u"field"_s, label}, {u"method"_s, *method}, {u"window"_s, scene.windowName(title)}});
    if (const QString sheet = co_await sheetOf(meant->element); !sheet.isEmpty())
        evidence.insert(u"sheet"_s, sheet);
    co_return {Ok, action, u"Set “%1”\nvia %2. %3"_s.arg(label, *method, seen.summaryLine()), evidence};
}
