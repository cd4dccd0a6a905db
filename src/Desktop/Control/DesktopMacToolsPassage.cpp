/*
 * Replaces words in a text of another program, provided that they stand there exactly once. The
 * place is an office's page, or else a named field, and its texts are searched for the old words,
 * which yields one change for each spot. The aim stops there, so that a refusal comes before the
 * user is asked. The replacement holds his keys, searches again, and writes through the
 * accessibility interface; a field that refuses this gets the words by keys. At the end the text
 * is read back, and the answer depends on what stands there then.
 */
#include "Desktop/Control/DesktopMacTools.h"

#include "Desktop/Accessibility/DesktopAXWalk.h"
#include "Desktop/Accessibility/MacHID.h"
#include "Desktop/Control/ControlAim.h"
#include "Desktop/Control/ControlPress.h"
#include "Desktop/Control/DesktopPresence.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/Control/FieldEntry.h"
#include "Desktop/Control/MeantControl.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using DesktopMacTools::Passage;
using FieldEntry::guard;

// Limits only what is quoted in an answer; the search and the replacement use the full words.
constexpr qsizetype longestTold = 200;

namespace {

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

using Texts = QList<std::pair<AccessibleElement, QString>>;

/// What a field or an office's page consists of. An office lists only the paragraphs in view, which lead to the others.
Texts textsIn(const AccessibleElement &place)
{
    // Goes through the boxes breadth first: children are appended to the list while the loop runs,
    // so its size is read anew each time, up to 500 boxes. The current box is copied, since
    // appending may move the list's storage.
    constexpr qsizetype mostBoxes = 500, longest = 2'000'000;
    const bool isPage = !FieldEntry::documentsIn({place}).isEmpty();
    QList<AccessibleElement> boxes{place};
    Texts texts;
    for (qsizetype next = 0; next < std::min(boxes.size(), mostBoxes); ++next) {
        const AccessibleElement box = boxes[next];
        // A paragraph in view may have been added already as the neighbour of another; taken
        // twice, its words would seem to stand there twice and be refused.
        if (std::ranges::find(texts, box, &Texts::value_type::first) != texts.end())
            continue;
        const QString text = controls().text(box).value_or(AccessibleText()).value;
        // The replacement character stands where something is embedded in the text, so such a box
        // has children with texts of their own, as has one without any text.
        const bool hasParts = text.isEmpty() || text.contains(QChar::ObjectReplacementCharacter);
        const QList<AccessibleElement> parts = hasParts ? controls().children(box) : QList<AccessibleElement>();
        boxes << parts;
        // A box that merely holds others isn't listed, but an empty one without children is.
        if (!text.isEmpty() || parts.isEmpty())
            texts.emplace_back(box, text);
        // Only from the paragraphs of a page, in both directions; a field is complete by its boxes
        // alone.
        for (const auto side : {Accessibility::Towards::Start, Accessibility::Towards::End})
            texts << (isPage && parts.isEmpty() ? controls().paragraphsFrom(box, side, longest) : Texts());
    }
    return texts;
}

/// A change of a text, as little of it as possible: the words around that a brain sends with it stay as they are, bold or
/// not.
struct Change
{
    // The range counts in `before`, the whole text of the element as it was when searched. "a red
    // car" with the range {2, 3} and the word "blue" gives "a blue car". `before` itself isn't
    // altered, as it is needed later to judge the result.
    AccessibleElement element;
    QString before;
    TextRange range;
    QString words;

    QString after() const { return QString(before).replace(range.location, range.length, words); }
};

/// Up to that many characters two texts are the same, and no word is cut in two.
qsizetype sameStart(const QString &one, const QString &other)
{
    const auto isInWord = [](const QString &text, qsizetype at) {
        return at < text.size() && !text[at].isSpace() && !text[at].isPunct() && !text[at].isSymbol();
    };
    qsizetype same = std::ranges::mismatch(one, other).in1 - one.begin();
    // "red car" and "red cat" are the same for six characters, but that is in the midst of a word,
    // so it goes back to four, after the space. "car" and "cars" go back to 0: the first ends
    // there, but the other's word goes on.
    while (same > 0 && isInWord(one, same - 1) && (isInWord(one, same) || isInWord(other, same)))
        --same;
    return same;
}

// Lets sameStart measure a common end as well; the turned text is used for nothing but that.
QString reversed(QString text)
{
    std::ranges::reverse(text);
    return text;
}

/// "red" doesn't stand in "hundred".
bool isWhole(const QString &text, qsizetype at, const QString &words)
{
    // `words` must not be empty, as its first and last characters are read. A word counts as cut
    // only where letters or digits meet on both sides, so "red" is whole in "(red)".
    const auto isCut = [](QChar one, QChar other) { return one.isLetterOrNumber() && other.isLetterOrNumber(); };
    const qsizetype end = at + words.size();
    return !(at > 0 && isCut(text[at - 1], words.front())) && !(end < text.size() && isCut(words.back(), text[end]));
}

/// One for each place where the old words stand. Brains also write plain marks for those that stand there.
QList<Change> changesIn(const Texts &texts, const Passage &passage)
{
    QList<Change> changes;
    // The words are first searched just as they are, and with plain marks only if that finds
    // nothing. A form has to keep the length of a text, because positions found in the changed one
    // are used in the original.
    for (const auto &form : {+[](QString text) { return text; }, &FieldEntry::withPlainMarks}) {
        const QString old = form(passage.old), value = form(passage.value);
        // "the red car" to "the blue car": the start has 4 characters in common and the end 4
        // more, so 3 are replaced, by "blue". The end is measured in what is left after the start,
        // so that no character counts for both. The new words are cut from the passage itself,
        // which keeps its own marks.
        const qsizetype start = sameStart(old, value);
        const qsizetype end = sameStart(reversed(old.sliced(start)), reversed(value.sliced(start)));
        const QString words = passage.value.sliced(start).chopped(end);
        for (const auto &[element, text] : texts) {
            const QString searched = form(text);
            // Goes on one character further, not behind the words, so that overlapping places
            // count too: "a a" stands twice in "a a a".
            for (qsizetype at = searched.indexOf(old); at >= 0; at = searched.indexOf(old, at + 1))
                if (isWhole(searched, at, old))
                    changes << Change{element, text, {at + start, old.size() - start - end}, words};
        }
        if (!changes.isEmpty())
            break;
    }
    return changes;
}

// Reads the texts anew at each call. A list from an earlier call may have positions that the
// user's typing has since moved.
QCoro::Task<QList<Change>> changesAt(Match place, Passage passage)
{
    co_return co_await Background::ResultOf([place, passage] { return changesIn(textsIn(place.element), passage); });
}

/// An office's page, else the field.
QCoro::Task<MeantControl::Found> find(Passage passage)
{
    const DesktopScene scene = co_await DesktopScene::of(passage.app);
    const auto page = co_await Background::ResultOf(
        [app = passage.app, pid = scene.target ? scene.target->pid : 0]() -> std::optional<Match> {
            // Only the first window is searched, and without one the loop doesn't run.
            // Spreadsheets are passed over, so that a cell is looked for as a field below and
            // refused there with its own advice.
            const QList<DesktopAXWalk::Stop> windows = DesktopAXService::walkThrough(pid, app).windows();
            for (const DesktopAXWalk::Stop &window : windows.mid(0, 1)) { // a letter behind isn't meant
                for (const AccessibleElement &document : FieldEntry::documentsIn({window.element})) {
                    if (controls().role(document) == "document spreadsheet"_L1)
                        continue;
                    const QString title = controls().name(document);
                    return Match{
                        {.role = u"AXGroup"_s, .title = title, .label = title}, document, pid, true, window.element};
                }
            }
            return {};
        });
    if (page && passage.value.contains(u'\n')) {
        co_return guard.failed(u"New paragraphs are the user's to write."_s,
                               u"Give him the text: he can dictate or paste it there."_s);
    }
    // The page goes before the named field, so a field's name is needed only outside an office.
    if (page)
        co_return *page;
    if (passage.field.isEmpty())
        co_return guard.failed(u"field label required"_s);
    const auto field = co_await MeantControl::toFill(passage.field, passage.app, guard);
    if (field && field->node.role == "AXCell"_L1)
        co_return guard.failed(u"“%1” is a cell."_s.arg(field->node.label),
                               u"Send all that is to stand there, without old."_s);
    // A failed search passes both checks and is returned as it is.
    if (field && field->node.role == "AXTextField"_L1 && passage.value.contains(u'\n'))
        co_return guard.failed(u"“%1” has only one line."_s.arg(field->node.label)); // "Return" would send its form
    co_return field;
}

/// None if the words stand there once.
std::optional<MacActionResult> refusal(const QList<Change> &changes, const Passage &passage, const QString &window)
{
    const QString old = Text::clippedLine(passage.old, longestTold);
    if (changes.isEmpty()) {
        return guard.failed(
            u"“%1” doesn't stand in “%2”, so nothing was replaced."_s.arg(old, window),
            u"Look by mac_labels what stands there, and send words of one paragraph just so. If they are in "
            "another window, name that by app."_s);
    }
    if (changes.size() > 1) {
        return guard.failed(u"“%1” stands there %2 times, so nothing was replaced."_s.arg(old).arg(changes.size()),
                            u"Send more of the words around it, in old and in value."_s);
    }
    return {};
}

/// As the user may write on there, the rest of it may be another by now.
bool isMade(const Change &change, const QString &now, const Passage &passage)
{
    // If he has added a word, "a blue car today" isn't what was expected, but "blue" is there and
    // "red" stands no more often than it should. The count is compared with the expected text
    // rather than with 0, since the new words may contain the old: "dark red" for "red" leaves
    // one.
    const QString expected = change.after();
    return now == expected || (now.contains(passage.value) && now.count(passage.old) == expected.count(passage.old));
}

QCoro::Task<bool> isSelected(AccessibleElement field, TextRange range)
{
    // Looks for up to half a second. False means that the selection was never seen as asked, and
    // then nothing may be typed.
    for (int look = 0; look < 10; ++look) { // browsers tell late
        const auto now = co_await Background::ResultOf([field] { return controls().text(field); });
        if (now && now->selection == range)
            co_return true;
        co_await Platform::current().clock->sleep(50ms);
    }
    co_return false;
}

/// For browsers that take no text but by keys.
QCoro::Task<Written> typeOver(Match field, Passage passage, std::stop_token stop)
{
    // His field is left and the keys go to this one before the words are searched again. That is
    // why the passage is taken here and not a finished change: anything but exactly one place now
    // means that nothing is typed.
    const auto his = co_await FieldEntry::leaveUsersField(field);
    const auto reached = co_await ControlPress::focus(field, stop, ControlPress::Where::InFront);
    const QList<Change> changes = co_await changesAt(field, passage);
    const auto select = [](const AccessibleElement &element, TextRange range) {
        return Background::ResultOf([element, range] { return controls().select(element, range); });
    };
    Written written = Written::No;
    if (reached && changes.size() == 1) {
        const auto [element, text, range, words] = changes.constFirst();
        // Where his caret is has to be read before the selection below replaces it.
        const auto [paragraph, before] = co_await Background::ResultOf([element = field.element] { // that he writes in
            const AccessibleElement paragraph = FieldEntry::paragraphAtCaret(element);
            return std::pair(paragraph, controls().text(paragraph).value_or(AccessibleText()));
        });
        // Typing waits until the selection is confirmed; otherwise the words would be added at the
        // caret and the old ones would stay.
        if (co_await select(element, range) && co_await isSelected(element, range)) {
            const auto typed = co_await MacHID::typeText(words, stop, MacHID::Select::Nothing);
            // Typing no words removes nothing, so a deletion needs the key for the selected text.
            if (typed.ok && words.isEmpty())
                std::ignore = Platform::current().keys->postChordTo(0, {Key::backspace});
            // Some letters may have arrived before typing failed, so this can't be reported as No,
            // which stands for an unchanged text.
            written = typed.ok ? Written::Yes : Written::Unknown;
        }
        // In the same text, whatever is behind the change has moved, by one for "blue" in place of
        // "red", so his selection is worked out anew. In another paragraph it is put back as it
        // was.
        if (before.selection) {
            co_await select(paragraph,
                            paragraph == element ? before.selectionAfter(range, words.size()) : *before.selection);
        }
    }
    co_await FieldEntry::returnToUsersField(his, field);
    co_return written;
}

/// For those, too. Behind the user's window they select no words, but take a whole text, which he isn't writing in then.
QCoro::Task<Written> writeByKeys(Match field, Passage passage, Change change, std::stop_token stop)
{
    // An unknown window is treated like one that the user is in, so the words are selected and
    // typed over there.
    const auto window = co_await ControlPress::windowOf(field);
    if (!window || !KeyFocus::shared().isUserElsewhere(window->id))
        co_return co_await typeOver(field, passage, stop);
    // Here the whole text is written, so it has to be the field's own and without embedded things,
    // which plain text would lose.
    if (change.element != field.element || change.before.contains(QChar::ObjectReplacementCharacter))
        co_return Written::No;
    co_return co_await FieldEntry::write(field, change.after(), passage.app, stop) ? Written::Yes : Written::Unknown;
}

} // namespace

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::aimToReplace(Passage passage, QStringList agreed)
{
    passage.field = MeantControl::labelIn(passage.field);
    const DesktopScene scene = co_await DesktopScene::of(passage.app);
    if (const auto refusal = guard.refusal(scene))
        co_return *refusal;
    if (passage.old.trimmed().isEmpty() || passage.old == passage.value) {
        co_return guard.failed(passage.old == passage.value ? u"old and value are the same."_s : u"old is empty."_s,
                               u"Send the words that stand there as old, or leave it out to set the whole field."_s);
    }
    const Aim aim = co_await ControlAim::at([passage] { return find(passage); }, scene, guard, agreed);
    if (!aim)
        co_return aim.error();
    Target target = *aim;
    // The same search that macReplace makes, so that the user isn't asked about a change that
    // can't be made.
    if (const auto refused = refusal(co_await changesAt(target.control, passage), passage, target.window.name))
        co_return *refused;
    target.holdsUsersText = true;
    co_return target;
}

QCoro::Task<MacActionResult> DesktopMacTools::macReplace(Passage passage, std::stop_token stop,
                                                         std::optional<Match> agreed)
{
    passage.field = MeantControl::labelIn(passage.field);
    const DesktopScene scene = co_await DesktopScene::of(passage.app);
    if (const auto refusal = guard.refusal(scene))
        co_return *refusal;
    DesktopAuditLog::append(guard.action.toString(),
                            {{u"field"_s, passage.field}, {u"n"_s, QString::number(Text::count(passage.value))}});
    DesktopPresence::show();
    DesktopPresence::scheduleAutoHide(1200ms);
    const auto place = co_await ControlAim::agreedOrFound(agreed, [passage] { return find(passage); });
    if (!place)
        co_return place.error();
    const QString window = scene.windowName(co_await Background::ResultOf(
        [window = place->window] { return controls().details({window}).constFirst().title; }));

    const bool isPage =
        co_await Background::ResultOf([place] { return !FieldEntry::documentsIn({place->element}).isEmpty(); });

    // A letter that he types above the words would move them.
    co_await ControlPress::holdKeys(*place);
    // Searched only after the keys are held, so that the positions still fit when the words are
    // written.
    const QList<Change> changes = co_await changesAt(*place, passage);
    Written written = Written::No;
    if (changes.size() == 1) {
        // A stop is looked at right before the change; afterwards it would come too late to leave
        // the text as it was.
        written = co_await Background::ResultOf([change = changes.constFirst(), stop] {
            return stop.stop_requested() ? Written::No : controls().replace(change.element, change.range, change.words);
        });
        // Only after a clear No. If the outcome is unknown, the words may stand there already and
        // would be put in twice. A page isn't written by keys at all.
        if (written == Written::No && !isPage)
            written = co_await writeByKeys(*place, passage, changes.constFirst(), stop);
    }
    // Comes before any of the answers below, so that his keys aren't kept back when the words were
    // refused or not taken.
    co_await KeyFocus::shared().passKeysOn();
    if (const auto refused = refusal(changes, passage, window))
        co_return *refused;
    if (written == Written::No) {
        co_return guard.failed(u"“%1” took no words from another program, and is as it was."_s.arg(window),
                               u"Ask the user to turn to it, then try again. Else tell him what to change."_s);
    }

    const Change change = changes.constFirst();
    QString now;
    // Looks for a little over a second. An unknown outcome is settled here as well: if the text is
    // as expected, it is a success.
    for (int look = 0; look < 6; ++look) { // browsers tell late
        now = co_await Background::ResultOf(
            [change] { return controls().text(change.element).value_or(AccessibleText()).value; });
        if (isMade(change, now, passage)) {
            const QString old = Text::clippedLine(passage.old, longestTold);
            const QString done = passage.value.isEmpty()
                ? u"Deleted “%1”"_s.arg(old)
                : u"Replaced “%1” by “%2”"_s.arg(old, Text::clippedLine(passage.value, longestTold));
            co_return {MacActionResult::Status::Ok, guard.action.toString(), done, {{u"window"_s, window}}};
        }
        co_await Platform::current().clock->sleep(200ms);
    }
    // With changes tracked, the old words stay right before the new ones, as in "a redblue car".
    // Both have to be there for that sign to mean anything, so a mere insertion or deletion isn't
    // taken for it.
    const QString former = change.before.sliced(change.range.location, change.range.length);
    const bool isTracked = !former.isEmpty() && !change.words.isEmpty() && now.contains(former + change.words);
    if (written == Written::Yes && isTracked) {
        co_return {MacActionResult::Status::Ok,
                   guard.action.toString(),
                   u"Replaced “%1”. The document tracks changes, so both stand there: leave it so."_s.arg(
                       Text::clippedLine(passage.old, longestTold)),
                   {{u"window"_s, window}}};
    }
    // Quotes from 40 characters before the change: from 60 if it was at 100, from 0 if it was at
    // 10. The text may have become shorter than that, so the start is kept within its length.
    const qsizetype from = std::clamp<qsizetype>(change.range.location - 40, 0, now.size());
    co_return {MacActionResult::Status::Partial,
               guard.action.toString(),
               u"Something else has come of it: “%1”"_s.arg(Text::first(now.sliced(from), longestTold)),
               {{u"window"_s, window}}};
}
