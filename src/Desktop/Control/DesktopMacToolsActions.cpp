#include "Desktop/Control/DesktopMacTools.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Accessibility/MacHID.h"
#include "Desktop/Control/AlikeControls.h"
#include "Desktop/Control/CaptionedField.h"
#include "Desktop/Control/ControlPress.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Desktop/Control/DesktopPresence.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/Control/DesktopVerify.h"
#include "Desktop/Control/DropDown.h"
#include "Desktop/Control/LastingWords.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"

#include <tuple>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using enum MacActionResult::Status;

namespace {

constexpr DesktopGuard clickGuard{.action = u"mac_click_label",
                                  .trustDetail = u"Accessibility required for AX press / click."};
constexpr DesktopGuard fieldGuard{
    .action = u"mac_set_field", .trustRecovery = u"Enable Accessibility", .sensitiveRecovery = u"Switch apps."};

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

Clock::Sleep pause(Clock::Duration delay)
{
    return Platform::current().clock->sleep(delay);
}

/// Brains also copy the whole line of a list of labels: "AXButton: Save".
QString labelIn(QString line)
{
    static const Expression role(uR"(^\s*AX[A-Za-z]+: )");
    return line.remove(role).trimmed();
}

MacActionResult failed(const DesktopGuard &tool, const QString &detail, const std::optional<QString> &recovery = {})
{
    return MacActionResult::failed(tool.action.toString(), detail, recovery);
}

MacActionResult noAnswer(const DesktopGuard &tool, const QString &detail)
{
    return {Partial, tool.action.toString(), detail, {}, u"Check with mac_verify before retrying."_s};
}

/// A window's title is often that of its button, and a caption's or a table's heading that of a field.
int pressRank(const QString &role)
{
    if (DesktopAXPolicy::isStrongControl(role))
        return 0;
    if (DesktopAXPolicy::isWindow(role))
        return 4;
    if (role == "AXStaticText"_L1 || !DesktopAXPolicy::isInteractive(role))
        return 3;
    return Text::isAmong(role, {u"AXRow", u"AXCell"}) ? 2 : 1;
}

constexpr qsizetype mostNamed = 40; ///< of a list's choices
constexpr int leastOfLabel = 70; ///< else the words merely occur in it
constexpr qsizetype mostSuggested = 6;
constexpr int mostMatches = 50;
constexpr auto longerThanClocksStandStill = 1100ms;

/// A text in which the word merely occurs: a click there would do nothing, or move the caret.
bool isOnlyMentioned(const Match &match)
{
    return match.node.score < leastOfLabel
        && Text::isAmong(match.node.role, {u"AXStaticText", u"AXTextArea", u"AXHeading", u"AXGroup", u"AXUnknown"});
}

/// Leaves those that are called `label`, and no more than that: "Delete all" is another order than "Delete", to which the
/// user has said yes, and "Last name" is not the field "Name". If none is left, the brain is told what there is.
std::optional<MacActionResult> keepWholeLabels(DesktopAXService::Matches &matches, const DesktopGuard &tool,
                                               const QString &label)
{
    QStringList others;
    for (const Match &match : std::as_const(matches)) {
        if (const QString other = u"“%1”"_s.arg(match.node.label.trimmed()); !others.contains(other))
            others << other;
    }
    matches.removeIf([](const Match &match) { return match.node.score < DesktopAXPolicy::leastOfWholeLabel; });
    if (!matches.isEmpty() || others.isEmpty() || !matches.isWhole)
        return {};
    return failed(tool, u"There is %1, but no “%2”."_s.arg(others.mid(0, mostSuggested).join(u", "_s), label),
                  u"If one of them is meant, name it by its whole label."_s);
}

/// The button of a hidden tool bar has a twin in the menus, which can be reached, and so has a list's cell that takes no
/// place.
Match bestToPress(QList<Match> matches, bool exact)
{
    const auto isWithinReach = [](const Match &match) {
        const bool hasPlace = match.node.frame || match.node.role != "AXCell"_L1;
        return (match.isShowing && hasPlace) || match.node.role == "AXMenuItem"_L1;
    };
    if (exact) // all fit equally well
        stableSort(matches,
                   [&](const Match &match) { return std::tuple(!isWithinReach(match), pressRank(match.node.role)); });
    const Match &best = matches.first();
    const auto twin = std::ranges::find_if(matches, [&](const Match &each) {
        return each.node.label.trimmed() == best.node.label.trimmed() && isWithinReach(each);
    });
    return isWithinReach(best) || twin == matches.end() ? best : *twin;
}

/// Each row of a list may have its "Delete": the one that is meant is called “Delete beside “Bob: contract””, and so the
/// user knows to what he says yes.
struct Wanted
{
    QString label;
    QString beside = {};
};

Wanted wantedBy(const QString &text)
{
    static const Expression form(uR"((?i)^(.+?) beside ["“](.+)["”]$)");
    const QRegularExpressionMatch match = form->match(text);
    return match.hasMatch() ? Wanted{match.captured(1), match.captured(2)} : Wanted{text};
}

QCoro::Task<QStringList> wordsBeside(QList<Match> matches, QString label)
{
    co_return co_await Background::ResultOf([matches, label] {
        QList<AccessibleElement> alike;
        for (const Match &match : matches)
            alike << match.element;
        return AlikeControls::wordsBeside(controls(), alike, label);
    });
}

/// What goes on changing in a row, as of a download, would name it no more by the time of the user's yes.
QString lastingName(const QStringList &all, const QString &name, const QString &later)
{
    const QStringList words = name.split(u' '), laterWords = later.split(u' ');
    const auto end = std::ranges::mismatch(words, laterWords).in1;
    const QString start = QStringList(words.begin(), end).join(u' ');
    return start.isEmpty() || all.filter(start, Qt::CaseInsensitive).size() > 1 ? name : start;
}

/// `best`, unless others are called the same and something tells them apart.
QCoro::Task<Result<Match, MacActionResult>> theOneMeant(QList<Match> matches, Match best, QString beside,
                                                        QString action)
{
    const QString label = best.node.label.trimmed();
    matches.removeIf([&](const Match &match) {
        return match.node.label.trimmed() != label || match.node.role != best.node.role || match.window != best.window
            || match.isShowing != best.isShowing;
    });
    if (beside.isEmpty() && matches.size() < 2)
        co_return best;
    const QStringList words = co_await wordsBeside(matches, label);
    const bool isWhole = !beside.isEmpty() && words.contains(beside);
    QStringList meant = isWhole ? QStringList{beside} : words.filter(beside, Qt::CaseInsensitive);
    meant.removeDuplicates();
    meant.removeAll(QString());
    if (meant.size() == 1 && !beside.isEmpty())
        co_return matches[words.indexOf(meant.first())];
    if (meant.size() < 2 && beside.isEmpty())
        co_return best;
    co_await pause(longerThanClocksStandStill);
    const QStringList later = co_await wordsBeside(matches, label);
    QStringList names;
    for (const QString &each : (meant.isEmpty() ? words : meant).mid(0, mostSuggested))
        names << u"%1 beside “%2”"_s.arg(label, lastingName(words, each, later.value(words.indexOf(each))));
    co_return MacActionResult::failed(action, u"There is more than one “%1”: %2"_s.arg(label, names.join(u" · "_s)),
                                      u"Call the one that is meant like that. Some of its words will do."_s);
}

/// Nobody has looked at all of them.
MacActionResult notFoundInTime(const DesktopGuard &guard, const QString &label)
{
    return failed(guard, u"“%1” was not found in time: not all controls could be read."_s.arg(label),
                  u"It may still be there. Close what is open besides, or retry."_s);
}

QCoro::Task<DesktopAXService::Matches> findToPress(DesktopMacTools::Click click)
{
    DesktopAXService::Matches matches = co_await DesktopAXService::find({.text = click.text,
                                                                         .appName = click.app,
                                                                         .role = click.role,
                                                                         .exact = click.exact,
                                                                         .maxResults = mostMatches});
    matches.removeIf(isOnlyMentioned);
    co_return matches;
}

QCoro::Task<Result<Match, MacActionResult>> findMeant(DesktopMacTools::Click click)
{
    const Wanted wanted = wantedBy(click.text);
    click.text = wanted.label;
    DesktopAXService::Matches matches = co_await findToPress(click);
    if (const auto others = keepWholeLabels(matches, clickGuard, click.text))
        co_return *others;
    if (matches.isEmpty()) {
        if (const auto silence = co_await DesktopGuard::silence(clickGuard.action.toString(), click.app))
            co_return *silence;
        if (!matches.isWhole)
            co_return notFoundInTime(clickGuard, click.text);
        const QStringList visible = co_await DesktopAXService::labels(click.app, 20);
        co_return failed(clickGuard,
                         u"No AX match for “%1” (exact=%2). Visible: %3"_s.arg(
                             click.text, click.exact ? "true"_L1 : "false"_L1, visible.join(u" · "_s)),
                         u"Try mac_labels or a broader label."_s);
    }
    const Match best = bestToPress(matches, click.exact);
    co_return co_await theOneMeant(matches, best, wanted.beside, clickGuard.action.toString());
}

QCoro::Task<MacActionResult> pressBestMatch(DesktopMacTools::Click click, std::stop_token stop)
{
    const auto meant = co_await findMeant(click);
    if (!meant)
        co_return meant.error();
    const Match &best = *meant;
    const DesktopAXService::Node &node = best.node;
    if (!best.isShowing && Text::isAmong(node.role, {u"AXRow", u"AXCell"}))
        co_return failed(clickGuard, u"“%1” is in a list that is closed."_s.arg(node.label),
                         u"Open the list first, or choose in it with mac_set_field."_s);
    const ControlPress::Outcome outcome = co_await ControlPress::press(best, stop);
    if (outcome == ControlPress::Outcome::NoAnswer)
        co_return noAnswer(clickGuard, u"“%1” did not answer; it may or may not be pressed."_s.arg(node.label));
    const bool isDisabled = outcome == ControlPress::Outcome::Disabled;
    if (isDisabled || outcome == ControlPress::Outcome::Refused) {
        co_return failed(clickGuard, u"Matched “%1” but AXPress and coordinate click failed."_s.arg(node.label),
                         isDisabled ? u"The control is disabled."_s : u"Bring the app frontmost and retry."_s);
    }
    const QString method = outcome == ControlPress::Outcome::Pressed ? u"ax_press"_s : u"click_frame"_s;
    co_await pause(250ms);

    const auto seen = co_await DesktopVerify::capture(u"clicked %1 via %2"_s.arg(click.text, method), click.app);
    MacActionResult::Evidence evidence = seen.evidence();
    evidence.insert({{u"label"_s, node.label},
                     {u"role"_s, node.role},
                     {u"method"_s, method},
                     {u"score"_s, QString::number(node.score)}});
    // The user is told the first line.
    co_return {Ok, clickGuard.action.toString(),
               u"Clicked “%1”\n[%2] via %3. %4"_s.arg(node.label, node.role, method, seen.summaryLine()), evidence};
}

/// A field comes before its caption, which has the same label.
int fieldRank(const QString &role)
{
    if (Text::isAmong(role, {u"AXIncrementor", u"AXComboBox"}))
        return 0;
    return role == "AXStaticText"_L1 ? 1 : role.contains("Text"_L1) ? 0 : 2;
}

/// What the field shows in place of `value`, as far as it can be read.
std::optional<QString> otherText(const AccessibleElement &field, const QString &value)
{
    const auto text = controls().details({field}).constFirst().isSecure ? std::nullopt : controls().text(field);
    return text && text->value.simplified() != value.simplified() ? std::optional(text->value) : std::nullopt;
}

/// The same once the field has had time: a browser shows a text some moments after it has taken it.
QCoro::Task<std::optional<QString>> lastingOtherText(AccessibleElement field, QString value)
{
    std::optional<QString> other;
    for (int look = 0; look < 6; ++look) {
        co_await pause(200ms);
        other = co_await Background::ResultOf([field, value] { return otherText(field, value); });
        if (!other)
            break;
    }
    co_return other;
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

/// LibreOffice's page. It is no field itself: its paragraphs have the text and the keys.
bool isLetter(const AccessibleElement &element)
{
    return controls().role(element) == "document text"_L1;
}

/// There "Return" makes a text count, which elsewhere may send a form or close a dialog.
bool isInOfficeToolbar(const AccessibleElement &field)
{
    const auto isToolbar = [](const AccessibleDetails &box) { return box.role == "AXToolbar"_L1; };
    return controls().learnsPlacesFromPointer(field)
        && std::ranges::any_of(controls().details(controls().boxesAround(field)), isToolbar);
}

bool isDropDown(const AccessibleDetails &control)
{
    return control.role == "AXComboBox"_L1 && !control.isEditable;
}

/// A brain that means to add a line to what the user has written may send that line alone.
bool wouldLoseText(const AccessibleElement &field, const QString &value)
{
    constexpr qsizetype longestLine = 120;
    if (!value.isEmpty() && isLetter(field) && controls().hasTextOutOfSight(field))
        return true;
    const AccessibleDetails details = controls().details({field}).constFirst();
    const QString text = value.isEmpty() || isDropDown(details) ? QString() : textWithParts(field);
    if (2 * value.size() >= text.size())
        return false;
    const bool isLine = Text::isAmong(details.role, {u"AXTextField", u"AXComboBox"});
    return text.trimmed().contains(u'\n') || (!isLine && text.size() > longestLine);
}

DesktopAXWalk walkThrough(int pid, const QString &app)
{
    return {controls(), *Platform::current().windows, pid, app};
}

/// Mail programs open their address book by the "To:" beside the field.
bool isButtonAsCaption(const Match &match)
{
    return match.node.role == "AXButton"_L1 && match.node.label.trimmed().endsWith(u':');
}

bool isNoField(const Match &match)
{
    return Text::isAmong(match.node.role, {u"AXMenu", u"AXMenuItem"})
        || (DesktopAXPolicy::isStrongControl(match.node.role) && !isButtonAsCaption(match));
}

QCoro::Task<DesktopAXService::Matches> findToFill(QString field, QString app)
{
    DesktopAXService::Matches matches =
        co_await DesktopAXService::find({.text = field, .appName = app, .maxResults = mostMatches});
    matches.removeIf(isNoField);
    // File dialogs of GTK have a hidden field "Name" besides the one that the user sees.
    stableSort(matches, [](const Match &match) {
        return std::tuple(!match.isShowing, fieldRank(match.node.role), -match.node.score);
    });
    co_return matches;
}

/// With the field that a caption stands for, or that lies in a box with a list and goes by the box's name. None if time
/// ran out.
std::optional<Match> placeToWrite(Match match, const QString &app)
{
    CaptionedField::Found found;
    if (match.node.role == "AXStaticText"_L1 || isButtonAsCaption(match))
        found = CaptionedField::find(controls(), walkThrough(match.pid, app), match.node);
    else if (!match.node.role.startsWith("AXText"_L1))
        found.field = CaptionedField::within(controls(), match.element);
    if (!found.isWhole)
        return {};
    match.element = found.field.value_or(match.element);
    return match;
}

MacActionResult noPath()
{
    return failed(fieldGuard, u"Matched field but no value/set path."_s, u"Focus the field and retry."_s);
}

/// Where text goes that is typed after a click on `target`. None if the focus is elsewhere: the text would replace what is
/// there.
std::optional<AccessibleElement> typingPlace(int pid, const AccessibleElement &element, const AccessibleDetails &target)
{
    const auto focused = controls().focusedElement(pid);
    if (!focused)
        return element;
    const auto now = controls().details({*focused, element}); // LibreOffice has told another place before the click
    const auto frame = now.constFirst().frame, hit = now.constLast().frame;
    // The page around a table's cell would lose all that it holds.
    const bool wasHit = target.role != "AXCell"_L1 && frame && hit && frame->contains(hit->center());
    const bool isInLetter = isLetter(element) && controls().children(element).contains(*focused);
    return focused == element || wasHit || isInLetter ? focused : std::nullopt;
}

QCoro::Task<std::optional<MacActionResult>> chooseInList(Match box, QString choice, QString app, std::stop_token stop)
{
    const QStringList choices =
        co_await Background::ResultOf([element = box.element] { return DropDown::choices(controls(), element); });
    const bool isUnknown = !choices.isEmpty() && !choices.contains(choice.trimmed(), Qt::CaseInsensitive);
    if (isUnknown || !co_await DropDown::choose(box, choice, app, stop)) {
        co_return failed(fieldGuard, u"“%1” was not chosen in “%2”."_s.arg(choice, box.node.label),
                         choices.isEmpty() ? u"Click the list, then its choice."_s
                                           : "It has: "_L1 + choices.mid(0, mostNamed).join(u" · "_s));
    }
    co_return std::nullopt;
}

MacActionResult showsOther(const QString &label, const QString &text)
{
    return {Partial, fieldGuard.action.toString(), u"“%1” now shows “%2”."_s.arg(label, Text::first(text, 200))};
}

/// None if the value stands there now.
QCoro::Task<std::optional<MacActionResult>> afterTyping(MacHID::Result typed, QString label,
                                                        std::optional<AccessibleElement> field, QString value)
{
    if (!typed.ok) {
        co_return MacActionResult{Partial,
                                  fieldGuard.action.toString(),
                                  "Focused field but typing failed: "_L1 + typed.outcome,
                                  {},
                                  u"Click the field and retry."_s};
    }
    const auto other = field ? co_await lastingOtherText(*field, value) : std::nullopt;
    co_return other ? std::optional(showsOther(label, *other)) : std::nullopt;
}

/// Of a sheet, which scrolls to a cell that gets the focus. None if the value was typed.
QCoro::Task<std::optional<MacActionResult>> fillCell(Match cell, QString value, std::stop_token stop)
{
    constexpr KeyCode forwardDelete = 117;
    const QString &label = cell.node.label;
    if (value.contains(u'\n')) // it would go on in the cell below
        co_return failed(fieldGuard, u"“%1” takes one line."_s.arg(label), u"Set each cell by itself."_s);
    if (!DesktopAXPolicy::cellAddress(label) || !co_await ControlPress::focus(cell, stop))
        co_return noPath();
    MacHID::Result typed = co_await MacHID::typeText(value, stop, MacHID::Into::Cell);
    if (typed.ok
        && !co_await ControlPress::isFocused(cell)) // the user has turned to another cell, which would be emptied
        typed = {false, u"The cell lost the keys."_s};
    // "Delete" refuses the longer word that the sheet offers, and "Return" leaves the cell: what is typed next would go
    // into it too. Where nothing was typed, "Delete" empties the cell, but so late that "Return" must not follow.
    Keys &keys = *Platform::current().keys;
    typed.ok = typed.ok && keys.postChord({forwardDelete}) && (value.isEmpty() || keys.postCharacter(U'\n', {}));
    // LibreOffice goes on telling the old text of a cell that was emptied.
    const auto readable = value.isEmpty() ? std::nullopt : std::optional(cell.element);
    co_return co_await afterTyping(typed, label, readable, value);
}

/// None if the value was typed.
QCoro::Task<std::optional<MacActionResult>> clickAndType(Match place, QString value, QString app, std::stop_token stop)
{
    const AccessibleElement element = place.element;
    const AccessibleDetails target =
        co_await Background::ResultOf([element] { return controls().details({element}).constFirst(); });
    if (isDropDown(target))
        co_return co_await chooseInList(place, value, app, stop);
    const bool isCell = target.role == "AXCell"_L1;
    const bool isCaption = target.role == "AXStaticText"_L1; // a click there may tick the box beside it
    if (isCaption || (isCell && !target.isEditable))
        co_return noPath();
    if (isCell && co_await Background::ResultOf([element] { return controls().isOfSpreadsheet(element); }))
        co_return co_await fillCell(place, value, stop);
    std::optional<AccessibleElement> field;
    const bool isClicked = co_await ControlPress::click(place, stop);
    for (int look = 0; isClicked && !field && look < 5; ++look) { // a busy program tells late where its focus is
        co_await pause(120ms);
        field = co_await Background::ResultOf([=, pid = place.pid] { return typingPlace(pid, element, target); });
    }
    if (!field && co_await ControlPress::focus(place, stop)) {
        field = co_await Background::ResultOf(
            [=, pid = place.pid] { return typingPlace(pid, element, target).value_or(element); });
    }
    if (!field)
        co_return noPath();
    const AccessibleDetails part =
        co_await Background::ResultOf([field] { return controls().details({*field}).constFirst(); });
    if (part.role == "AXIncrementor"_L1 && target.role != part.role) { // a browser's date: its month would take all
        co_return failed(fieldGuard,
                         u"“%1” consists of several fields, such as “%2”."_s.arg(place.node.label, part.title),
                         u"Set each of them with mac_set_field."_s);
    }

    MacHID::Result typed = co_await MacHID::typeText(value, stop);
    const bool wantsReturn = typed.ok && co_await Background::ResultOf([=, pid = place.pid] {
                                 return isInOfficeToolbar(element) && controls().focusedElement(pid) == field;
                             });
    if (wantsReturn)
        typed.ok = Platform::current().keys->postCharacter(U'\n', {});
    if (field != element && co_await Background::ResultOf([element] { return isLetter(element); })) {
        field = co_await Background::ResultOf([pid = place.pid] { return controls().focusedElement(pid); });
        value = value.section(u'\n', -1); // all that this paragraph has of it
    }
    co_return co_await afterTyping(typed, place.node.label, field, value);
}

QCoro::Task<MacActionResult> setField(QString text, std::optional<QString> given, QString app, std::stop_token stop)
{
    const auto [field, beside] = wantedBy(text);
    const QString action = fieldGuard.action.toString();
    if (field.isEmpty())
        co_return failed(fieldGuard, u"field label required"_s);
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = fieldGuard.refusal(scene))
        co_return *refusal;
    if (!given)
        co_return failed(fieldGuard, u"value required"_s);
    const QString value = *given;
    DesktopAuditLog::append(action, {{u"field"_s, field}, {u"n"_s, QString::number(Text::count(value))}});
    DesktopPresence::show();

    DesktopAXService::Matches matches = co_await findToFill(field, app);
    const auto others = keepWholeLabels(matches, fieldGuard, field);
    if (matches.isEmpty() && scene.target) {
        const auto only = co_await Background::ResultOf([pid = scene.target->pid, field, app] {
            return CaptionedField::onlyNameless(walkThrough(pid, app), pid, field);
        });
        if (only)
            matches << *only;
    }
    if (matches.isEmpty() || !scene.target) {
        if (const auto silence = co_await DesktopGuard::silence(action, app))
            co_return *silence;
        if (!matches.isWhole)
            co_return notFoundInTime(fieldGuard, field);
        if (others)
            co_return *others;
        co_return failed(fieldGuard, u"No field matching “%1”."_s.arg(field),
                         u"mac_labels then retry with a closer label."_s);
    }

    const auto meant = co_await theOneMeant(matches, matches.first(), beside, action);
    if (!meant)
        co_return meant.error();
    const auto place = co_await Background::ResultOf([best = *meant, app] { return placeToWrite(best, app); });
    if (!place)
        co_return notFoundInTime(fieldGuard, field);
    const DesktopAXService::Node &node = place->node;
    const AccessibleElement element = place->element;
    if (co_await Background::ResultOf([element, value] { return wouldLoseText(element, value); })) {
        co_return failed(fieldGuard, u"“%1” holds a longer text, which would be gone."_s.arg(node.label),
                         u"Send the whole text that is to stand there, or empty the field first."_s);
    }
    const Written written = co_await Background::ResultOf(
        [element, value, stop] { return stop.stop_requested() ? Written::No : controls().setValue(element, value); });
    if (written == Written::Unknown)
        co_return noAnswer(fieldGuard, u"“%1” did not answer; the value may or may not be set."_s.arg(node.label));
    if (written == Written::Yes) {
        // It may hold only so many characters, or write them in its own way.
        if (const auto other = co_await lastingOtherText(element, value))
            co_return showsOther(node.label, *other);
    } else if (const auto failure = co_await clickAndType(*place, value, app, stop)) {
        co_return *failure;
    }

    const QString method = written == Written::Yes ? u"ax_set_value"_s : u"click_type"_s;
    const auto seen = co_await DesktopVerify::capture("set field "_L1 + field, app);
    MacActionResult::Evidence evidence = seen.evidence();
    evidence.insert({{u"field"_s, node.label}, {u"method"_s, method}});
    co_return {Ok, action, u"Set “%1”\nvia %2. %3"_s.arg(node.label, method, seen.summaryLine()), evidence};
}

struct Surroundings
{
    QString title; ///< of the window
    QString words;
    QString identity;
};

/// A page may change what its button does and keep its address: a yes to "Pay 10 euros" is none to 9000. Its title may be
/// another one each moment, as that of a chat. Cells tell nothing of each other.
Surroundings surroundingsOf(const Match &match)
{
    constexpr qsizetype mostWords = 400;
    const QString title = controls().details({match.window}).constFirst().title;
    const auto boxes = controls().boxesAround(match.element, Accessibility::Outermost::Taken);
    const auto page = boxes.isEmpty() ? std::nullopt : controls().details({boxes.constLast()}).constFirst().url;
    const QString words = controls().isOfSpreadsheet(match.element)
        ? QString()
        : AlikeControls::wordsNear(controls(), match.element, mostWords);
    const QStringList parts{match.window.path, page.value_or(LastingWords::of(title)), LastingWords::of(words)};
    return {title, words, parts.join(u'\n')};
}

QCoro::Task<DesktopScene::Window> windowOf(Match match, DesktopScene scene, QStringList asked)
{
    constexpr int mostLooks = 3;
    Surroundings now = co_await Background::ResultOf([match] { return surroundingsOf(match); });
    QStringList looks{now.identity};
    const bool isSettled = asked.isEmpty() || asked.contains(now.identity);
    while (!isSettled && looks.size() < mostLooks) {
        co_await pause(longerThanClocksStandStill);
        now = co_await Background::ResultOf([match] { return surroundingsOf(match); });
        looks << now.identity;
    }
    DesktopScene::Window window = scene.targetWindow(now.title);
    window.identity = now.identity;
    if (isSettled)
        co_return window;
    const auto same =
        std::ranges::find_if(asked, [&looks](const QString &before) { return LastingWords::areSame(before, looks); });
    if (same != asked.end())
        window.identity = *same;
    else if (!now.words.isEmpty()) // or the user would take the question for the one that he has answered
        window.name += u", now beside “%1”"_s.arg(Text::clipped(now.words, AlikeControls::enoughToName));
    co_return window;
}

} // namespace

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::windowToClick(Click click, QStringList asked)
{
    click.text = labelIn(click.text);
    const DesktopScene scene = co_await DesktopScene::of(click.app);
    if (const auto refusal = clickGuard.refusal(scene))
        co_return *refusal;
    const auto meant = co_await findMeant(click);
    if (!meant)
        co_return meant.error();
    co_return co_await windowOf(*meant, scene, asked);
}

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::windowToFill(QString field, QString app, QStringList asked)
{
    const Wanted wanted = wantedBy(labelIn(field));
    const DesktopScene scene = co_await DesktopScene::of(app);
    DesktopAXService::Matches matches = co_await findToFill(wanted.label, app);
    keepWholeLabels(matches, fieldGuard, wanted.label);
    if (matches.isEmpty())
        co_return scene.targetWindow();
    const auto meant = co_await theOneMeant(matches, matches.first(), wanted.beside, fieldGuard.action.toString());
    if (!meant)
        co_return meant.error();
    co_return co_await windowOf(*meant, scene, asked);
}

QCoro::Task<MacActionResult> DesktopMacTools::macClickLabel(Click click, std::stop_token stop)
{
    click.text = labelIn(click.text);
    if (click.text.isEmpty())
        co_return failed(clickGuard, u"label required"_s);
    const DesktopScene scene = co_await DesktopScene::of(click.app);
    if (const auto refusal = clickGuard.refusal(scene))
        co_return *refusal;
    DesktopAuditLog::append(clickGuard.action.toString(),
                            {{u"label"_s, click.text}, {u"exact"_s, QString::number(click.exact)}});
    DesktopPresence::show();

    const MacActionResult result = co_await pressBestMatch(click, stop);
    DesktopPresence::show();
    DesktopPresence::scheduleAutoHide(1200ms);
    co_return result;
}

QCoro::Task<MacActionResult> DesktopMacTools::macSetField(QString field, std::optional<QString> value, QString app,
                                                          std::stop_token stop)
{
    return setField(labelIn(field), value, app, stop);
}
