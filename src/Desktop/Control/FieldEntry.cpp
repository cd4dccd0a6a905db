#include "Desktop/Control/FieldEntry.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/MacHID.h"
#include "Desktop/Control/ControlPress.h"
#include "Desktop/Control/DropDown.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using enum MacActionResult::Status;

constexpr qsizetype mostNamed = 40; ///< of a list's choices
constexpr KeyCode f2 = 120; ///< opens a cell of LibreOffice with what stands there

namespace {

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

Clock::Sleep pause(Clock::Duration delay)
{
    return Platform::current().clock->sleep(delay);
}

/// Mails and letters hold their paragraphs as parts, each of which is one character in their own text.
QString textWithParts(const AccessibleElement &field, int depth = 0)
{
    constexpr int mostParts = 100, deepest = 6;
    constexpr QChar part = QChar::ObjectReplacementCharacter;
    const int count = std::min(controls().details({field}).constFirst().childCount, mostParts);
    const auto answer = controls().text(field);
    const QString own = answer ? answer->value : QString(count, part);
    if (depth == deepest || !own.contains(part))
        return own;
    QString whole;
    QChar before;
    QList<AccessibleElement> parts = controls().someChildren(field, 0, count);
    for (const QChar character : own) {
        if (character == part && before == part)
            whole += u'\n';
        whole += character == part && !parts.isEmpty() ? textWithParts(parts.takeFirst(), depth + 1) : character;
        before = character;
    }
    return whole;
}

/// What brains have put into fields.
struct EnteredTexts
{
    QSet<QStringList> all;
};

/// The text with its place. The field itself may be another element by now: that of a sheet's cell is at each look.
QCoro::Task<QStringList> entryOf(Match field, QString text)
{
    const QString sheet = co_await Background::ResultOf(
        [element = field.element] { return controls().name(controls().boxesAround(element).value(0)); });
    co_return {field.window.program, field.window.path, sheet, field.node.title, text.simplified()};
}

/// The lines of fields, as brains know them.
struct KnownLines
{
    QList<std::pair<AccessibleElement, QString>> all;
};

bool isIncrementor(const AccessibleElement &field)
{
    return controls().details({field}).constFirst().role == "AXIncrementor"_L1;
}

/// The number that stands there, also as "12 pt", "2.00 cm" or "$60", as LibreOffice shows it.
std::optional<double> amountIn(QString text)
{
    static const Expression unit(uR"(^\p{Sc}\s?|\s?(?:\p{L}{1,3}|[%\p{Sc}″"])$)");
    bool isNumber = false;
    const double amount = text.simplified().remove(unit).replace(u',', u'.').toDouble(&isNumber);
    return isNumber ? std::optional(amount) : std::nullopt;
}

/// What the field shows in place of `value`, as far as it can be read.
std::optional<QString> otherText(const AccessibleElement &field, const QString &value)
{
    if (controls().details({field}).constFirst().isSecure || !controls().text(field))
        return {};
    const QString text = textWithParts(field);
    bool isNumber = false;
    const int number = value.toInt(&isNumber);
    // Of a part of a date, browsers give no text, or "01" for "1".
    if (isNumber && (text.isEmpty() || text.toInt() == number) && isIncrementor(field))
        return {};
    static const Expression code(uR"(^0\d)"); // of "0171", a sheet keeps 171
    if (!code->match(value).hasMatch() && amountIn(value) && amountIn(text) == amountIn(value))
        return {};
    return text.simplified() != value.simplified() ? std::optional(text) : std::nullopt;
}

/// LibreOffice's cell may go on telling its old text until then.
AccessibleElement askedAnew(const AccessibleElement &field)
{
    const auto address = DesktopAXPolicy::cellAddress(controls().name(field));
    const QList<AccessibleElement> boxes = address ? controls().boxesAround(field) : QList<AccessibleElement>();
    return boxes.isEmpty() ? field
                           : controls().cell(boxes.constFirst(), address->first, address->second).value_or(field);
}

/// What the field shows in place of `value` once it has had time: a browser shows a text some moments after it has
/// taken it.
QCoro::Task<std::optional<QString>> lastingOtherText(AccessibleElement field, QString value)
{
    std::optional<QString> other;
    for (int look = 0; look < 6; ++look) {
        co_await pause(200ms);
        other = co_await Background::ResultOf([field, value] { return otherText(askedAnew(field), value); });
        if (!other || (value.startsWith(u'=') && look > 0)) // a formula's result stays another text
            break;
    }
    co_return other;
}

bool isDocument(const QString &role)
{
    return Text::isAmong(role, {u"document text", u"document spreadsheet", u"document presentation"});
}

/// The role of the office program's page, sheet or slide around it. In a tool bar there is none.
QString documentAround(const AccessibleElement &element)
{
    for (const AccessibleElement &box : QList{element} + controls().boxesAround(element)) {
        const QString role = controls().role(box);
        if (isDocument(role))
            return role;
    }
    return {};
}

/// Such a field, as that for the font's size, takes its text only on "Return". In a dialog, "Return" closes that.
bool isBesideOfficePage(const AccessibleElement &field)
{
    if (!controls().isOfLibreOffice(field) || !documentAround(field).isEmpty())
        return false;
    const QList<AccessibleElement> boxes = controls().boxesAround(field, Accessibility::Outermost::Taken);
    return !boxes.isEmpty() && controls().details({boxes.last()}).constFirst().role == "AXWindow"_L1;
}

bool isDropDown(const AccessibleDetails &control)
{
    const bool isList = control.role == "AXComboBox"_L1 || (control.role == "AXButton"_L1 && control.title.isEmpty());
    return isList && !control.isEditable;
}

bool hasOneLine(const AccessibleDetails &field)
{
    return Text::isAmong(field.role, {u"AXTextField", u"AXComboBox", u"AXIncrementor"});
}

/// A brain that means to add a line to what the user has written may send that line alone.
bool wouldLoseText(const AccessibleElement &field, const QString &value)
{
    constexpr qsizetype longestLine = 120;
    const AccessibleDetails details = controls().details({field}).constFirst();
    const QString text = value.isEmpty() || isDropDown(details) ? QString() : textWithParts(field);
    if (2 * value.size() >= text.size())
        return false;
    return text.trimmed().contains(u'\n') || (!hasOneLine(details) && text.size() > longestLine);
}

MacActionResult noPath(const Match &field)
{
    return FieldEntry::guard.failed(u"“%1” could not be filled in."_s.arg(field.node.label),
                                    u"Focus the field and retry."_s);
}

MacActionResult usersToWrite(const QString &detail)
{
    return FieldEntry::guard.failed(
        detail,
        u"To change words that stand there, send these as old. Else give him the text: he can dictate or paste it."_s);
}

QCoro::Task<std::optional<MacActionResult>> chooseInList(Match box, QString choice, QString app, std::stop_token stop)
{
    const QStringList choices =
        co_await Background::ResultOf([element = box.element] { return DropDown::choices(controls(), element); });
    const bool isUnknown = !choices.isEmpty() && !choices.contains(choice.trimmed(), Qt::CaseInsensitive);
    if (isUnknown || !co_await DropDown::choose(box, choice, app, stop)) {
        co_return FieldEntry::guard.failed(u"“%1” was not chosen in “%2”."_s.arg(choice, box.node.label),
                                           choices.isEmpty()
                                               ? u"Click the list, then its choice."_s
                                               : "It has: "_L1 + choices.mid(0, mostNamed).join(u" · "_s));
    }
    co_return std::nullopt;
}

MacActionResult showsOther(const Match &place, const QString &text)
{
    FieldEntry::noteRead({{place.element, text}});
    return {Partial, FieldEntry::guard.action.toString(),
            u"“%1” now shows “%2”."_s.arg(place.node.label, Text::first(text, 200))};
}

MacActionResult brokenOff(const MacHID::Result &typed)
{
    return {Partial,
            FieldEntry::guard.action.toString(),
            "Focused field but typing failed: "_L1 + typed.outcome,
            {},
            u"Click the field and retry."_s};
}

/// None if the value stands there now.
QCoro::Task<std::optional<MacActionResult>> afterTyping(MacHID::Result typed, Match place, AccessibleElement field,
                                                        QString value)
{
    if (!typed.ok)
        co_return brokenOff(typed);
    const auto other = co_await lastingOtherText(field, value);
    co_return other ? std::optional(showsOther(place, *other)) : std::nullopt;
}

constexpr int mostParts = 40;

/// LibreOffice shows beside its table what is being written into a cell, under a name that ends with the cell's address.
QString beingWritten(const AccessibleElement &cell)
{
    const QList<AccessibleElement> boxes = controls().boxesAround(cell);
    const QString address = controls().name(cell);
    for (const AccessibleElement &part :
         boxes.size() > 1 ? controls().children(boxes[1]) : QList<AccessibleElement>()) {
        const QList<AccessibleElement> lines =
            controls().name(part).section(u' ', -1) == address ? controls().children(part) : QList<AccessibleElement>();
        if (!lines.isEmpty())
            return controls().text(lines.constFirst()).value_or(AccessibleText()).value;
    }
    return {};
}

std::optional<AccessibleElement> openCellOf(const AccessibleElement &document)
{
    const QList<AccessibleElement> parts = controls().children(document).mid(0, 10);
    const QList<AccessibleDetails> details = controls().details(parts);
    const auto sheet = std::ranges::find(details, "AXTable"_L1, &AccessibleDetails::role);
    for (qsizetype index = 0; index < parts.size() && sheet != details.end(); ++index) {
        const auto address = DesktopAXPolicy::cellAddress(controls().name(parts[index]).section(u' ', -1));
        if (address && sheet != details.begin() + index) // a sheet may be called "Q2"
            return controls().cell(parts[sheet - details.begin()], address->first, address->second);
    }
    return {};
}

/// He may be in another program by now, and the focus in none of these windows.
std::optional<AccessibleElement> findOpenCell(int pid)
{
    const auto program = controls().application(pid);
    if (!program || !controls().isOfLibreOffice(*program))
        return {};
    for (const AccessibleElement &document : FieldEntry::documentsIn(controls().children(*program))) {
        const bool isSheet = controls().role(document) == "document spreadsheet"_L1;
        if (const auto cell = isSheet ? openCellOf(document) : std::nullopt)
            return cell;
    }
    return {};
}

/// LibreOffice also sets some capitals.
bool isAlike(const QString &text, const QString &typed)
{
    return FieldEntry::withPlainMarks(text).toLower() == FieldEntry::withPlainMarks(typed).toLower();
}

/// What is being written into the cell once `typed` has arrived, or after a while, and whether that is all of it.
QCoro::Task<std::pair<QString, bool>> arrivedOf(QString typed, AccessibleElement cell)
{
    QString text;
    for (int look = 0; look < 20; ++look) {
        text = co_await Background::ResultOf([cell] { return beingWritten(cell); });
        if (isAlike(text.first(std::min(text.size(), typed.size())), typed))
            co_return {text, true};
        co_await pause(50ms);
    }
    co_return {text, false};
}

/// As a hand writes into a sheet's cell. Returns the way, as `FieldEntry::write` does.
/// `formerly` is what arrived at the first try.
QCoro::Task<Result<QString, MacActionResult>> typeIntoCell(Match cell, QString value, std::stop_token stop,
                                                           std::optional<QString> formerly = {})
{
    // After another of its documents was closed, LibreOffice takes no keys behind other windows.
    const auto reached = co_await ControlPress::focus(
        cell, stop, formerly ? ControlPress::Where::InFront : ControlPress::Where::AlsoBehind);
    if (!reached)
        co_return noPath(cell);
    constexpr KeyCode erase = 117;
    Keys &keys = *Platform::current().keys;
    // A line end or a tab would go on in the next cell, over what stands there.
    QString line = value.simplified();
    const bool hasSign = line.endsWith(u'%');
    bool isNumber = false;
    line.chopped(hasSign).toDouble(&isNumber);
    if (isNumber)
        line.replace(u'.', DesktopAXPolicy::decimalPointOfSheets());
    // "Domain" is offered for "Dom" if another cell has it, until one more letter follows. In a percent cell, LibreOffice
    // puts a sign behind the caret, which has to go only if there is one already.
    const QString before = co_await Background::ResultOf([cell] { return textWithParts(cell.element); });
    const quint32 window = reached->behind.value_or(Platform::current().windows->active());
    const QString text = hasSign ? line : line + u'|';
    const MacHID::Result typed = co_await MacHID::typeText(text, stop, MacHID::Select::Nothing, reached->behind);
    const auto leaveCell = [&keys, window] { std::ignore = keys.postChordTo(window, {Key::escape}); };
    if (!typed.ok) {
        leaveCell();
        co_return brokenOff(typed);
    }
    // A busy desktop loses keys for a sheet behind other windows. If none has arrived, Backspace opens a dialog that empties
    // cells. What comes out the same twice is LibreOffice's own correction.
    const auto [arrived, isWhole] = co_await arrivedOf(text, cell.element);
    if (!isWhole && (arrived.isEmpty() || arrived != formerly)) {
        leaveCell(); // also if none seems to have arrived: a busy program tells late
        if (!formerly)
            co_return co_await typeIntoCell(cell, value, stop, arrived);
        co_return FieldEntry::guard.failed(u"“%1” did not take the keys, and is as it was."_s.arg(cell.node.label),
                                           u"Try it once more, or let the user bring its window to the front."_s);
    }
    if (!keys.postChordTo(window, {hasSign ? erase : Key::backspace}) || !keys.postCharacter(U'\n', {}, window)) {
        leaveCell();
        co_return brokenOff({false, u"No event source."_s});
    }
    const auto other = co_await lastingOtherText(cell.element, value);
    const bool isThere = !other || (!line.isEmpty() && isAlike(*other, line));
    if (isThere) {
        const QString now = co_await Background::ResultOf([cell] { return textWithParts(askedAnew(cell.element)); });
        const bool wasMeantSo = line == value.simplified() || now.isEmpty(); // else "1.200" may be a thousand and more
        co_return wasMeantSo ? u"click_type"_s : u"click_type, and it now shows “%1”"_s.arg(now);
    }
    if (other->isEmpty()) { // or an error, of which LibreOffice tells none
        if (line.isEmpty())
            co_return u"click_type"_s;
        if (line.startsWith(u'='))
            co_return u"click_type, and it now shows nothing, or an error such as “#NAME?”"_s;
    }
    // The cell shows a formula's result, and a date in its own form. What it has shown before may be the same date, or
    // another that has stayed.
    static const Expression formulaOrNumber(uR"(^=|\d)");
    const bool isAsBefore = *other == before && !line.startsWith(u'=');
    if (isAsBefore || other->isEmpty() || !formulaOrNumber->match(value).hasMatch())
        co_return showsOther(cell, *other);
    co_return u"click_type, and it now shows “%1”"_s.arg(Text::first(*other, 200));
}

enum class Again { Yes, No };

/// None if the value was typed. If the user clicks or types meanwhile, it is typed again in his next pause, but only once:
/// each time takes the keys from him.
QCoro::Task<std::optional<MacActionResult>> clickAndType(Match place, QString value, QString app, std::stop_token stop,
                                                         Again again = Again::Yes)
{
    const AccessibleElement element = place.element;
    const AccessibleDetails target =
        co_await Background::ResultOf([element] { return controls().details({element}).constFirst(); });
    if (isDropDown(target))
        co_return co_await chooseInList(place, value, app, stop);
    const bool isCaption = target.role == "AXStaticText"_L1; // a click there may tick the box beside it
    if (isCaption || !target.isEnabled || (target.role == "AXCell"_L1 && !target.isEditable))
        co_return noPath(place);
    const auto mayRepeat = [stop, again] {
        return again == Again::Yes && !stop.stop_requested() && KeyFocus::shared().hasUserActed();
    };
    const bool isBesidePage = co_await Background::ResultOf([element] { return isBesideOfficePage(element); });
    const bool mayLieBehind = !isBesidePage && (hasOneLine(target) || target.role == "AXTextArea"_L1);
    const auto reached = co_await ControlPress::focus(
        place, stop, mayLieBehind ? ControlPress::Where::AlsoBehind : ControlPress::Where::InFront);
    if (!reached) {
        if (mayRepeat())
            co_return co_await clickAndType(place, value, app, stop, Again::No);
        co_return noPath(place);
    }
    const AccessibleElement field = co_await Background::ResultOf([element, reached, pid = place.pid] {
        return reached->behind ? element : controls().focusedElement(pid).value_or(element);
    });
    const AccessibleDetails part =
        co_await Background::ResultOf([field] { return controls().details({field}).constFirst(); });
    if (part.role == "AXIncrementor"_L1 && target.role != part.role) { // a date: its month would get the whole text
        co_return FieldEntry::guard.failed(
            u"“%1” consists of several fields, such as “%2”."_s.arg(place.node.label, part.title),
            u"Set each of them with mac_set_field, by its whole label."_s);
    }

    MacHID::Result typed = co_await MacHID::typeText(value, stop, MacHID::Select::All, reached->behind);
    if (typed.ok && isBesidePage) {
        const bool isThere =
            co_await Background::ResultOf([field, pid = place.pid] { return controls().focusedElement(pid) == field; });
        // "Return" would send what he writes in a chat that he has turned to.
        typed.ok = isThere && !KeyFocus::shared().hasUserActed() && Platform::current().keys->postCharacter(U'\n', {});
    }
    const auto failure = co_await afterTyping(typed, place, field, value);
    if (failure && mayRepeat()) // a letter of the user's may stand there too
        co_return co_await clickAndType(place, value, app, stop, Again::No);
    co_return failure;
}

/// Brains aren't shown the blank end of a text, and many end their own by one line end. Then the user's stays: his next words
/// would join the line before it.
QString withUsersEnd(const AccessibleElement &field, const QString &value)
{
    static const Expression blankEnd(uR"(\s*\z)");
    const QString end = blankEnd->match(value).captured();
    const auto now = controls().text(field);
    const bool isMeant = !end.isEmpty() && end != "\n"_L1;
    if (!now || isMeant || value.trimmed().isEmpty() || now->value.trimmed() == value.trimmed())
        return value;
    const bool isBlank = now->value.trimmed().isEmpty(); // a page may have put a line end there
    return value.chopped(end.size()) + (isBlank ? QString() : blankEnd->match(now->value).captured());
}

QCoro::Task<Result<QString, MacActionResult>> enter(Match place, QString value, QString app, std::stop_token stop)
{
    const DesktopAXService::Node &node = place.node;
    const AccessibleElement element = place.element;
    const AccessibleDetails field = // where `node` may be its caption
        co_await Background::ResultOf([element] { return controls().details({element}).constFirst(); });
    if (hasOneLine(field) && value.contains(u'\n')) // "Return" would send its form off
        value = value.simplified();
    if (field.isTerminal) { // it would take the keys for "select all" as part of what is typed
        co_return FieldEntry::guard.failed(u"“%1” is a terminal, not a field."_s.arg(node.label),
                                           u"Ask the user to type it there."_s);
    }
    const QString document = co_await Background::ResultOf([element] { return documentAround(element); });
    if (document == "document spreadsheet"_L1 && node.role == "AXCell"_L1) {
        co_return co_await typeIntoCell(place, value, stop);
    }
    if (!document.isEmpty())
        co_return usersToWrite(u"“%1” is part of a document, and those are the user's to write."_s.arg(node.label));
    if (co_await Background::ResultOf([element, value] { return wouldLoseText(element, value); })) {
        co_return FieldEntry::guard.failed(
            u"“%1” holds a longer text, which would be gone."_s.arg(node.label),
            u"To change some words, send only these, as old. Else send all that is to stand there, or empty the field first."_s);
    }
    if (field.role == "AXTextArea"_L1)
        value = co_await Background::ResultOf([element, value] { return withUsersEnd(element, value); });
    const Written written = co_await Background::ResultOf([element, value, stop] {
        return stop.stop_requested() || isBesideOfficePage(element) ? Written::No : controls().setValue(element, value);
    });
    if (written == Written::Unknown)
        co_return FieldEntry::guard.unsure(u"“%1” did not answer; the value may or may not be set."_s.arg(node.label));
    if (written == Written::Yes) {
        // The field may hold only so many characters, or write them in its own way.
        const auto other = co_await lastingOtherText(element, value);
        if (!other)
            co_return u"ax_set_value"_s;
        if (!value.isEmpty()) // a list of LibreOffice's brings its last entry back, unless that is deleted by keys
            co_return showsOther(place, *other);
    }
    if (const auto failure = co_await clickAndType(place, value, app, stop))
        co_return *failure;
    co_return u"click_type"_s;
}

using FieldEntry::UsersPlace;

struct LastFill
{
    AccessibleElement field;
    std::optional<UsersPlace> user; ///< before it
    int moves = 0; ///< by the user up to then
};

/// The fields in a box.
QList<AccessibleElement> fieldsIn(const AccessibleElement &box)
{
    constexpr qsizetype mostBoxes = 60;
    QList<AccessibleElement> boxes = {box}, fields;
    for (qsizetype next = 0; next < std::min(boxes.size(), mostBoxes); ++next) {
        const QList<AccessibleElement> parts = controls().children(boxes[next]).mid(0, mostParts);
        const QList<AccessibleDetails> details = controls().details(parts);
        for (qsizetype index = 0; index < parts.size(); ++index) {
            if (details[index].isEditable)
                fields << parts[index];
            else if (details[index].childCount > 0)
                boxes << parts[index];
        }
    }
    return fields;
}

/// Beside the formula, LibreOffice names the user's cell, and goes to the cells that are written there. It tells it only in the
/// window that it has used last.
std::optional<AccessibleElement> nameBox(const AccessibleElement &sheet)
{
    for (const AccessibleElement &box : controls().boxesAround(sheet)) {
        for (const AccessibleElement &bar : controls().children(box).mid(0, mostParts)) {
            const bool isBar = controls().details({bar}).constFirst().role == "AXToolbar"_L1;
            for (const AccessibleElement &field : isBar ? fieldsIn(bar) : QList<AccessibleElement>()) {
                const auto text = controls().text(field);
                if (text && DesktopAXPolicy::cellAddress(text->value.section(u':', 0, 0)))
                    return field;
            }
        }
    }
    return {};
}

std::optional<AccessibleElement> usersCell(const AccessibleElement &sheet)
{
    const auto box = nameBox(sheet);
    const auto text = box ? controls().text(*box) : std::nullopt;
    const auto address = text ? DesktopAXPolicy::cellAddress(text->value.section(u':', 0, 0)) : std::nullopt;
    return address ? controls().cell(sheet, address->first, address->second) : std::nullopt;
}

std::optional<UsersPlace> usersPlace(const Match &next)
{
    if (next.node.role == "AXCell"_L1 && documentAround(next.element) == "document spreadsheet"_L1) {
        const auto cell = usersCell(controls().boxesAround(next.element).value(0));
        return cell ? std::optional(UsersPlace{*cell, *cell, {}}) : std::nullopt;
    }
    const auto focused = controls().focusedElement(next.pid);
    if (!focused)
        return {};
    const AccessibleElement paragraph = FieldEntry::paragraphAtCaret(*focused);
    const auto text = controls().text(paragraph);
    return UsersPlace{*focused, paragraph, text ? text->selection : std::nullopt};
}

bool isInSearch(const AccessibleElement &element)
{
    return controls().landmarks(element).contains("search"_L1);
}

/// Whether a page's search has other fields: those of a journey are "From", "To" and a date.
bool isOneOfSeveral(const AccessibleElement &field)
{
    QList<AccessibleElement> boxes = controls().boxesAround(field);
    boxes.erase(std::ranges::find_if_not(boxes, isInSearch), boxes.end());
    const QList<AccessibleElement> fields = boxes.isEmpty() ? boxes : fieldsIn(boxes.constLast());
    return std::ranges::any_of(fields, [&field](const AccessibleElement &other) { return other != field; });
}

bool returnTo(const UsersPlace &place)
{
    const bool isBack = controls().focus(place.element);
    // A page's caret may stand in a button, which would get the focus, and be pressed by his next blank.
    const bool isInText =
        place.selection && (place.selection->length > 0 || controls().details({place.element}).constFirst().isEditable);
    return isBack && (!isInText || controls().select(place.paragraph, *place.selection)); // GTK selects all
}

} // namespace

QString FieldEntry::usersCellBeside(const AccessibleElement &cell)
{
    const auto his = usersCell(controls().boxesAround(cell).value(0));
    return his && *his != cell ? controls().name(*his) : QString();
}

/// In which he has begun to write, in whatever sheet of that program.
static QCoro::Task<std::optional<UsersPlace>> openCell(int pid)
{
    co_return co_await Background::ResultOf([pid]() -> std::optional<UsersPlace> {
        const auto cell = findOpenCell(pid);
        return cell ? std::optional(UsersPlace{*cell, *cell, {}, beingWritten(*cell)}) : std::nullopt;
    });
}

QCoro::Task<std::optional<UsersPlace>> FieldEntry::leaveUsersField(Match control)
{
    co_await ControlPress::holdKeys(control);
    auto cell = co_await openCell(control.pid);
    const auto inSheet = co_await Background::ResultOf([control] {
        const auto focused = controls().focusedElement(control.pid);
        const bool isInSheet = focused && documentAround(*focused) == "document spreadsheet"_L1;
        return isInSheet ? usersCell(*focused) : std::nullopt;
    });
    for (int look = 0; look < 3 && !cell && inSheet && KeyFocus::shared().isWritingElsewhere(); ++look) {
        co_await pause(50ms); // LibreOffice tells late of his first letter
        cell = co_await openCell(control.pid);
    }
    if (cell)
        co_return cell;
    if (!KeyFocus::shared().isHoldingKeys())
        co_return std::nullopt;
    if (inSheet)
        co_return UsersPlace{*inSheet, *inSheet, {}};
    const auto his = co_await Background::ResultOf([control] { return usersPlace(control); });
    co_return his && his->selection && his->element != control.element ? his : std::nullopt;
}

/// By Tab from the first cell of the row that he writes: his "Return" goes on below that.
static QCoro::Task<bool> selectUsersCell(AccessibleElement cell, int pid)
{
    constexpr int mostLooks = 10;
    const bool isInToolBar =
        KeyFocus::shared().isHoldingKeys() && co_await Background::ResultOf([cell, pid] {
            const bool isInSheet = documentAround(cell) == "document spreadsheet"_L1;
            const auto focused = isInSheet ? controls().focusedElement(pid) : std::nullopt;
            return focused && documentAround(*focused).isEmpty(); // after "Save" and "Bold", on the latter
        });
    if (isInToolBar)
        std::ignore = Platform::current().keys->postChordTo(0, {Key::escape});
    const int tabs = KeyFocus::shared().isHoldingKeys() ? KeyFocus::shared().tabsUntilHeld() : 0;
    const auto first = co_await Background::ResultOf([cell, tabs]() -> std::optional<AccessibleElement> {
        const auto address = DesktopAXPolicy::cellAddress(controls().name(cell));
        const bool isInRow = tabs > 0 && address && address->second >= tabs;
        const auto first = isInRow
            ? controls().cell(controls().boxesAround(cell).value(0), address->first, address->second - tabs)
            : std::nullopt;
        return first && controls().focus(*first) ? first : std::nullopt;
    });
    for (int done = 0; first && done < tabs; ++done)
        std::ignore = Platform::current().keys->postChordTo(0, {Key::tab});
    const auto isThere = [cell] { return usersCell(controls().boxesAround(cell).value(0)) == cell; };
    for (int look = 0; first && look < mostLooks; ++look) {
        if (co_await Background::ResultOf(isThere))
            co_return true;
        co_await pause(50ms);
    }
    co_return co_await Background::ResultOf([cell] { return controls().focus(cell); });
}

/// In a sheet's cell, where his next letter would replace what he has begun.
static QCoro::Task<> letUserGoOnIn(AccessibleElement cell, QString written, quint32 window = 0)
{
    constexpr int mostLooks = 10;
    Keys &keys = *Platform::current().keys;
    const auto isThere = [cell] { return usersCell(controls().boxesAround(cell).value(0)) == cell; };
    for (int look = 0; look < mostLooks && !co_await Background::ResultOf(isThere); ++look)
        co_await pause(50ms);
    std::ignore = keys.postChordTo(window, {f2});
    QString now;
    for (int look = 0; look < mostLooks && now.isEmpty(); ++look) {
        co_await pause(50ms);
        now = co_await Background::ResultOf([cell] { return beingWritten(cell); });
    }
    if (written == now + u' ') // of "3 ", the sheet has kept the number
        std::ignore = keys.postCharacter(u' ', {}, window);
}

/// If the work has ended it.
static QCoro::Task<> goOnInCell(std::optional<UsersPlace> his, int pid)
{
    if (!his)
        co_return;
    const auto [isClosed, title] = co_await Background::ResultOf([cell = his->element] {
        const bool isClosed = beingWritten(cell).isEmpty() && controls().text(cell);
        const auto boxes = controls().boxesAround(cell, Accessibility::Outermost::Taken);
        return std::pair(isClosed && !boxes.isEmpty(), controls().details(boxes.last(!boxes.isEmpty())).value(0).title);
    });
    const auto window = DesktopAXPolicy::windowOf(Platform::current().windows->all(), pid, title);
    KeyFocus &user = KeyFocus::shared();
    if (!isClosed || !window || user.isUserElsewhere(window->id))
        co_return;
    const Windows &windows = *Platform::current().windows;
    for (int look = 0; look < 20 && windows.active() != window->id; ++look) { // it opens none in a window behind
        user.writeOn();
        co_await pause(50ms);
    }
    co_await letUserGoOnIn(his->element, his->begun, window->id);
}

struct UsersDocument
{
    std::optional<UsersPlace> cell;
    int pid = 0;
};

static bool isInFormula(const std::optional<UsersPlace> &cell)
{
    return cell && cell->begun.startsWith(u'=');
}

/// Ends once he is in no formula of that program, which would take in any cell that is pressed; false after a while.
static QCoro::Task<bool> untilFormulaEnds(int pid, std::stop_token stop)
{
    constexpr auto patience = 15s;
    Clock &clock = *Platform::current().clock;
    const auto end = clock.elapsed() + patience;
    while (!stop.stop_requested() && isInFormula(co_await openCell(pid))) {
        if (clock.elapsed() >= end)
            co_return false;
        co_await clock.sleep(200ms, stop);
    }
    co_return true;
}

QCoro::Task<> FieldEntry::untilUsersCellEnds(std::stop_token stop)
{
    constexpr auto patience = 10s;
    Clock &clock = *Platform::current().clock;
    const auto end = clock.elapsed() + patience;
    const QList<DesktopWindow> all = Platform::current().windows->all();
    const auto his = std::ranges::find(all, KeyFocus::shared().usersWindow(), &DesktopWindow::id);
    while (his != all.end() && !stop.stop_requested() && clock.elapsed() < end && co_await openCell(his->ownerPid)) {
        co_await clock.sleep(200ms, stop);
        co_await KeyFocus::shared().pauseInTyping(stop); // in the next one, he has begun by then
    }
}

QCoro::Task<bool> FieldEntry::leaveUsersDocument(Match control, std::stop_token stop)
{
    if (!co_await untilFormulaEnds(control.pid, stop))
        co_return false;
    KeyFocus &user = KeyFocus::shared();
    const auto window = co_await ControlPress::windowOf(control);
    const QList<DesktopWindow> all = Platform::current().windows->all();
    const auto his = std::ranges::find(all, user.usersWindow(), &DesktopWindow::id);
    const bool isBeside = window && his != all.end() && his->id != window->id && his->ownerPid == window->ownerPid
        && !user.isHoldingEverywhere()
        && co_await Background::ResultOf([control] { return controls().isOfLibreOffice(control.element); });
    if (!isBeside)
        co_return true;
    UsersDocument &document = Platform::current().shared<UsersDocument>();
    do {
        co_await user.passAllKeysOn();
        if (!co_await untilFormulaEnds(control.pid, stop))
            co_return false;
        co_await user.pauseInTyping(stop);
        user.noteUserAgain();
        user.holdKeysEverywhere();
        co_await pause(100ms); // LibreOffice tells late of his first letter
        document = {co_await openCell(control.pid), control.pid};
    } while ((user.hasUserActed() || isInFormula(document.cell)) && !stop.stop_requested());
    co_return true;
}

QCoro::Task<> FieldEntry::returnToUsersDocument()
{
    KeyFocus &user = KeyFocus::shared();
    if (!user.isHoldingEverywhere())
        co_return;
    const UsersDocument document = std::exchange(Platform::current().shared<UsersDocument>(), {});
    const auto isBack = [&user] {
        return user.isUserWaiting() || Platform::current().windows->active() == user.usersWindow();
    };
    for (int look = 0; look < 20 && !isBack(); ++look) {
        user.writeOn();
        co_await pause(50ms);
    }
    if (!user.isUserWaiting()) {
        co_await pause(300ms); // until then the other document gets what is typed here
        co_await goOnInCell(document.cell, document.pid);
    }
    co_await user.passAllKeysOn();
}

QCoro::Task<> FieldEntry::returnToUsersField(std::optional<UsersPlace> his, Match pressed)
{
    const bool hasGoneOn = KeyFocus::shared().hasGoneOn();
    if (his && !his->selection && !his->begun.isEmpty()) {
        co_await goOnInCell(his, pressed.pid);
    } else if (his && !his->selection) { // "Undo" goes to the cell that it has changed
        const bool isElsewhere =
            hasGoneOn && pressed.node.role != "AXTab"_L1 && co_await Background::ResultOf([cell = his->element] {
                const auto now = usersCell(controls().boxesAround(cell).value(0));
                return now && *now != cell;
            });
        if (isElsewhere)
            co_await selectUsersCell(his->element, pressed.pid);
    } else if (his) { // a field that it has opened is his, unless he has written on
        co_await Background::ResultOf([his = *his, pressed, hasGoneOn] {
            const auto now = controls().focusedElement(pressed.pid);
            return (now == pressed.element || (hasGoneOn && now != his.element)) && returnTo(his);
        });
    }
    co_await KeyFocus::shared().passKeysOn();
}

static QString textOf(const AccessibleElement &sheet, int row, int column)
{
    const auto cell = row < 0 || column < 0 ? std::nullopt : controls().cell(sheet, row, column);
    return cell ? controls().text(*cell).value_or(AccessibleText()).value : QString();
}

/// What stands left and right of a cell, then above and below it. `before` is how many are asked for on the left.
static QStringList textsAround(const AccessibleElement &sheet, int row, int column, int before)
{
    constexpr int reach = 4;
    QStringList texts;
    for (int offset = -before; offset <= reach; ++offset)
        texts << (offset == 0 ? QString() : textOf(sheet, row, column + offset));
    for (int offset = -reach; offset <= reach; ++offset)
        texts << (offset == 0 ? QString() : textOf(sheet, row + offset, column));
    return texts;
}

/// So many rows or columns may have been put in or deleted before it.
static std::optional<AccessibleElement> findAgain(const FieldEntry::UsersCell &cell, FieldEntry::Size moved)
{
    const auto [rows, columns] = moved;
    std::pair<bool, qsizetype> best{false, -1};
    std::optional<AccessibleElement> found;
    for (const auto [down, right] : {std::pair(0, 0), {rows, 0}, {-rows, 0}, {0, columns}, {0, -columns}}) {
        const int row = cell.row + down, column = cell.column + right;
        const QStringList now = textsAround(cell.sheet, row, column, cell.column);
        qsizetype same = 0;
        for (qsizetype index = 0; index < now.size(); ++index)
            same += !now[index].isEmpty() && now[index] == cell.around[index];
        const std::pair likeness{textOf(cell.sheet, row, column) == cell.text, same};
        if (likeness > best) {
            best = likeness;
            found = controls().cell(cell.sheet, row, column);
        }
    }
    return found;
}

static QCoro::Task<> haveUsersCellTold(Match cell, std::stop_token stop)
{
    constexpr int mostLooks = 10;
    const auto isTold = [cell] { return usersCell(controls().boxesAround(cell.element).value(0)).has_value(); };
    if (co_await Background::ResultOf(isTold))
        co_return;
    co_await ControlPress::showIfBehindOther(cell, stop);
    for (int look = 0; look < mostLooks && !co_await Background::ResultOf(isTold); ++look)
        co_await pause(50ms);
}

QCoro::Task<std::optional<FieldEntry::UsersCell>> FieldEntry::leaveUsersCell(Match cell, std::stop_token stop)
{
    KeyFocus &user = KeyFocus::shared();
    std::optional<UsersCell> his;
    do {
        co_await user.passKeysOn();
        std::ignore = co_await untilFormulaEnds(cell.pid, stop);
        co_await ControlPress::waitForPause(cell, stop);
        user.noteUserAgain();
        co_await ControlPress::holdKeys(cell);
        co_await haveUsersCellTold(cell, stop);
        his = co_await Background::ResultOf([cell]() -> std::optional<UsersCell> {
            const AccessibleElement sheet = controls().boxesAround(cell.element).value(0);
            const auto found = usersCell(sheet);
            const auto address = found ? DesktopAXPolicy::cellAddress(controls().name(*found)) : std::nullopt;
            if (!address || *found == cell.element)
                return {};
            const auto [row, column] = *address;
            const QString written = beingWritten(*found);
            return UsersCell{sheet,
                             controls().name(*found),
                             row,
                             column,
                             written.isEmpty() ? textOf(sheet, row, column) : written,
                             textsAround(sheet, row, column, column),
                             !written.isEmpty()};
        });
    } while (user.hasUserActed() && !stop.stop_requested());
    co_return his;
}

QCoro::Task<bool> FieldEntry::selectCells(Match first, QString cells, std::stop_token stop)
{
    co_await haveUsersCellTold(first, stop);
    const auto box = co_await Background::ResultOf(
        [element = first.element] { return nameBox(controls().boxesAround(element).value(0)); });
    if (!box)
        co_return false;
    Match field = first;
    field.element = *box;
    field.node = {.role = u"AXTextField"_s, .label = cells};
    co_return !co_await clickAndType(field, cells, {}, stop);
}

QCoro::Task<> FieldEntry::returnToUsersCell(std::optional<UsersCell> his, Match from, FieldEntry::Size moved,
                                            std::stop_token stop)
{
    KeyFocus &user = KeyFocus::shared();
    if (user.hasUserActed()) // what he writes in another window isn't for here
        co_await user.passKeysOn();
    if (his && co_await ControlPress::mayMoveFocus(from, stop)) {
        const auto cell = co_await Background::ResultOf([his = *his, moved] { return findAgain(his, moved); });
        const bool isBack = cell && co_await selectUsersCell(*cell, from.pid);
        if (isBack && his->isOpen && user.isHoldingKeys())
            co_await letUserGoOnIn(*cell, his->text);
        co_await ControlPress::letUserWriteOn(from);
    }
    co_await user.passKeysOn();
}

/// In a pause of the user's. Then his next words go again where they went before.
static QCoro::Task<Result<QString, MacActionResult>> fillIn(Match place, QString value, QString app,
                                                            std::stop_token stop)
{
    KeyFocus::shared().noteProgram(place.pid);
    const QString text = co_await FieldEntry::textIn(place);
    std::optional<UsersPlace> user;
    QString begun; // in his cell
    do { // he may be on his way to the next cell, or about to add a line to this very text
        co_await KeyFocus::shared().passKeysOn();
        if (place.node.role == "AXCell"_L1)
            std::ignore = co_await untilFormulaEnds(place.pid, stop);
        co_await ControlPress::waitForPause(place, stop);
        KeyFocus::shared().noteUserAgain();
        if (const QString now = co_await FieldEntry::textIn(place); !now.isEmpty() && now != text)
            co_return FieldEntry::refusalAsChanged(place);
        co_await ControlPress::holdKeys(place);
        user = co_await Background::ResultOf([place] { return usersPlace(place); });
        begun = co_await Background::ResultOf(
            [user] { return user && !user->selection ? beingWritten(user->element) : QString(); });
    } while (KeyFocus::shared().hasUserActed() && !stop.stop_requested());
    if (!user && place.node.role == "AXCell"_L1) {
        co_await haveUsersCellTold(place, stop);
        user = co_await Background::ResultOf([place] { return usersPlace(place); });
    }
    LastFill &last = Platform::current().shared<LastFill>();
    const int moves = KeyFocus::shared().place().moves;
    const bool isWhereFilled = user && user->selection && user->element == last.field;
    if (isWhereFilled && last.moves == moves) // Firefox tells late that it has lost the focus again
        user = last.user;
    last = {place.element, user, moves};
    const Result<QString, MacActionResult> way = co_await enter(place, value, app, stop);
    const bool hasMoved = user && (user->element != place.element || !user->selection); // from a cell, Return goes on
    const bool isCell = user && !user->selection; // where his next word would replace another
    const bool isWritingOn = KeyFocus::shared().hasUserActed(); // a browser would take the keys from him once more
    if (hasMoved && (isCell ? co_await ControlPress::mayMoveFocus(place, stop) : !isWritingOn)) {
        if (isCell)
            co_await selectUsersCell(user->element, place.pid);
        else
            co_await Background::ResultOf([user] { return returnTo(*user); });
        co_await ControlPress::letUserWriteOn(place);
        if (!begun.isEmpty() && KeyFocus::shared().isHoldingKeys())
            co_await letUserGoOnIn(user->element, begun);
    }
    co_await KeyFocus::shared().passKeysOn();
    co_return way;
}

QCoro::Task<Result<QString, MacActionResult>> FieldEntry::write(Match place, QString value, QString app,
                                                                std::stop_token stop)
{
    auto way = co_await fillIn(place, value, app, stop);
    const bool isDisturbed = !way && place.node.role == "AXCell"_L1 && KeyFocus::shared().hasUserActed();
    if (isDisturbed && !stop.stop_requested())
        way = co_await fillIn(place, value, app, stop);
    if (way) {
        const QStringList entry = co_await entryOf(place, value);
        Platform::current().shared<EnteredTexts>().all << entry;
        noteRead({{place.element, value}});
    }
    // The search of a page often has no button. "Return" only shows what it finds.
    const bool isSearch = way && !value.isEmpty() && co_await Background::ResultOf([element = place.element] {
                              return isInSearch(element) && !isOneOfSeveral(element);
                          });
    if (!isSearch)
        co_return way;
    const auto reached = co_await ControlPress::focus(place, stop);
    if (!reached || !Platform::current().keys->postCharacter(U'\n', {}, reached->behind.value_or(0)))
        co_return way;
    co_return *way + ", then Return"_L1;
}

/// The first part that tells of a caret.
static std::optional<AccessibleElement> holdingCaret(const QList<AccessibleElement> &parts)
{
    for (const AccessibleElement &part : parts) {
        if (const auto text = controls().text(part); text && text->selection)
            return part;
    }
    return {};
}

AccessibleElement FieldEntry::paragraphAtCaret(const AccessibleElement &field)
{
    constexpr int deepest = 8;
    constexpr qsizetype mostBareTexts = 20;
    AccessibleElement paragraph = field;
    auto content = controls().text(field);
    for (int depth = 0; content && content->selection && depth < deepest; ++depth) {
        // In a text of several paragraphs, an object replacement character stands for each.
        const QStringView upToCaret = QStringView(content->value).left(content->selection->location + 1);
        // Chat programs put the caret behind the last paragraph, and mean its end.
        if (upToCaret.isEmpty() || upToCaret.back() != QChar::ObjectReplacementCharacter)
            break;
        // Chromium has texts without a paragraph among them, which no such character stands for.
        const qsizetype marks = upToCaret.count(QChar::ObjectReplacementCharacter);
        const auto inner = holdingCaret(controls().children(paragraph).mid(marks - 1, mostBareTexts));
        if (!inner)
            break;
        paragraph = *inner;
        content = controls().text(paragraph); // of a list, too: only its items can be written in
    }
    return paragraph;
}

QList<AccessibleElement> FieldEntry::documentsIn(QList<AccessibleElement> boxes)
{
    constexpr qsizetype mostBoxes = 300;
    QList<AccessibleElement> documents;
    for (qsizetype next = 0; next < std::min(boxes.size(), mostBoxes); ++next) {
        const QString role = controls().role(boxes[next]);
        if (isDocument(role))
            documents << boxes[next];
        else if (Text::isAmong(role, {u"frame", u"root pane", u"panel", u"scroll pane"}))
            boxes << controls().children(boxes[next]).mid(0, mostParts);
    }
    return documents;
}

QString FieldEntry::withPlainMarks(QString text)
{
    for (QChar &character : text) {
        const QChar::Category category = character.category();
        if (category == QChar::Punctuation_Dash)
            character = u'-';
        else if (category == QChar::Punctuation_InitialQuote || category == QChar::Punctuation_FinalQuote
                 || character == u'"')
            character = u'\'';
        else if (category == QChar::Separator_Space)
            character = u' ';
    }
    return text;
}

QString FieldEntry::wholeText(const AccessibleElement &field)
{
    return textWithParts(field);
}

QCoro::Task<QString> FieldEntry::textIn(Match field)
{
    co_return co_await Background::ResultOf([element = field.element] {
        const AccessibleDetails details = controls().details({element}).constFirst();
        const bool isText = !details.isSecure && !isDropDown(details); // the entries of a list may follow another field
        const QString own = isText ? textWithParts(element).simplified() : QString();
        return own == details.placeholder.simplified() ? QString() : own;
    });
}

MacActionResult FieldEntry::refusalAsChanged(const Match &field)
{
    return guard.failed(u"“%1” holds other text than you have read, so nothing was replaced."_s.arg(field.node.label),
                        u"Read it again by mac_labels. Of a longer text, send only the words that change, as old."_s);
}

QCoro::Task<bool> FieldEntry::isUsersText(Match field, QString text)
{
    const QStringList entry = co_await entryOf(field, text);
    co_return !text.isEmpty() && !Platform::current().shared<EnteredTexts>().all.contains(entry);
}

bool FieldEntry::hasEntered(const QString &text)
{
    return std::ranges::any_of(Platform::current().shared<EnteredTexts>().all,
                               [text = text.simplified()](const QStringList &entry) { return entry.last() == text; });
}

void FieldEntry::noteRead(const QList<std::pair<AccessibleElement, QString>> &texts)
{
    auto &known = Platform::current().shared<KnownLines>().all;
    for (const auto &[field, text] : texts) {
        known.removeIf([&field](const auto &each) { return each.first == field; });
        known.emplace_back(field, text.simplified());
    }
    constexpr qsizetype mostKnown = 50;
    known = known.last(std::min(known.size(), mostKnown));
}

bool FieldEntry::haveChanged(const AccessibleElement &field, const QString &lines)
{
    const auto &known = Platform::current().shared<KnownLines>().all;
    const auto found = std::ranges::find(known, field, &std::pair<AccessibleElement, QString>::first);
    return !lines.isEmpty() && (found == known.end() ? !hasEntered(lines) : found->second != lines);
}
