#include "Dictation/Input/FieldWriter.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"

#include <QDeadlineTimer>
#include <QScopeGuard>
#include <QThread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto appearingTime = 600ms, longestAppearingTime = 4000ms;

QString FieldWriter::fitted(const QString &before, const QString &after) const
{
    const TextPlace &place = m_text.place;
    const bool isAsSpokenInto = place.anchor && place.anchor->isAtCaret; // he may have written on behind it
    const QString words = isAsSpokenInto && !m_text.mustFindSelection
        ? SentenceSpacing::withinSentence(before, m_text.words, place.selectedText, after)
        : m_text.words;
    return SentenceSpacing::fitted(before, words, after);
}

/// An empty web editor makes a paragraph of its first line once the user has ended that.
TextPlace FieldWriter::presentPlace() const
{
    constexpr QChar paragraph = QChar::ObjectReplacementCharacter;
    const Accessibility &accessibility = *Platform::current().accessibility;
    TextPlace place = m_text.place;
    if (!place.anchor || place.isTerminal())
        return place;
    const bool hadParagraphs = place.anchor->text.contains(paragraph) || place.anchor->field != place.field->element;
    if (const auto now = place.field->text(); now && !hadParagraphs && now->value.startsWith(paragraph)) {
        if (const auto parts = accessibility.children(place.field->element); !parts.isEmpty())
            m_anchors->moveTo(place.anchor, parts.constFirst());
    }
    if (const AccessibleElement field = place.anchor->field; field != place.field->element)
        place.field = FocusedField{field, accessibility.details({field}).constFirst()};
    return place;
}

/// None if the text that it should replace has gone, or nobody can tell where the place is by now.
std::optional<TextRange> FieldWriter::range(const AccessibleText &now) const
{
    if (m_text.place.field->details.tellsOnlyPart) {
        const TextRange caret = now.selection.value_or(TextRange());
        const bool isSelected = now.value.mid(caret.location, caret.length) == m_text.place.selectedText;
        const bool isStillThere = TextPlace::textBehind(now) == m_text.place.following;
        return isStillThere && (isSelected || !m_text.mustFindSelection) ? std::optional(caret) : std::nullopt;
    }
    const TextRange range = m_anchors->find(m_text.place.anchor, now.value);
    const qsizetype end = range.location + range.length, length = m_text.place.selectedText.size();
    // What the user has written right before it counts as a part of it.
    if (QStringView(now.value).mid(range.location, range.length).endsWith(m_text.place.selectedText))
        return TextRange{end - length, length};
    return m_text.mustFindSelection ? std::nullopt : std::optional(TextRange{end, 0});
}

bool FieldWriter::isSelectedInFront(TextRange target, const AccessibleText &now) const
{
    const TextRange selected = now.selection.value_or(TextRange());
    return target.length > 0 && selected.location == target.location && selected.length == target.length
        && Platform::current().windows->active() == m_text.place.window;
}

static QString lettersAndDigits(const QString &text)
{
    QString found;
    std::ranges::copy_if(text, std::back_inserter(found), [](QChar c) { return c.isLetterOrNumber(); });
    return found;
}

/// Fields for numbers and dates set the signs between them anew, so only letters and digits count.
static bool isCut(const QString &written, const QString &before, TextRange target, const QString &after)
{
    if (written.contains(u'\n') || after.contains(QChar::ObjectReplacementCharacter)) // more of it may stand elsewhere
        return false;
    const QString start = lettersAndDigits(before.left(target.location));
    const QString end = lettersAndDigits(before.mid(target.location + target.length));
    const QString all = lettersAndDigits(after);
    const qsizetype taken = all.size() - start.size() - end.size();
    // Code editors in pages empty theirs.
    return taken > 0 && taken < lettersAndDigits(written).size() && all.startsWith(start) && all.endsWith(end);
}

/// Where an editor in a page had no line yet, or hid the field that it keeps for the keys.
static bool isInNewLine(const TextPlace &place, const QString &written)
{
    const auto line = place.field->atCaret().text();
    const QString words =
        lettersAndDigits(written.section(u'\n', -1)).right(60); // it may tell no more before the caret
    return line && !words.isEmpty() && lettersAndDigits(line->value).contains(words);
}

FieldWriter::Outcome FieldWriter::write() const
{
    const auto &app = m_text.place.app;
    if (!m_text.place.anchor || m_text.place.isTerminal() || m_text.place.isSelectionWider
        || m_text.place.field->details.tellsOnlyPart
        || app->name.endsWith("Calc"_L1) // which shows it in the cell being edited, and drops it at the Return
        || InsertTargetPolicy::prefersClipboardPaste(app->bundleIdentifier, app->name))
        return {Result::NeedsKeys, m_text.words};

    const std::scoped_lock turn(m_anchors->turn(app->pid));
    const TextPlace place = presentPlace();
    const auto now = place.field->text();
    const auto target = now ? range(*now) : std::nullopt;
    if (!target)
        return {Result::NotThere, m_text.words};
    const QString ready = fitted(now->value.left(target->location), now->value.mid(target->location + target->length));
    if (isSelectedInFront(*target, *now) && ready != m_text.place.selectedText)
        return {Result::NeedsKeys, m_text.words}; // by its program's own hand it is undone in one step, not in two
    const Written written = place.field->setTextOnElement(ready, *target);
    if (written == Written::No)
        return {Result::NeedsKeys, m_text.words};
    const auto after = place.field->text();
    if (after)
        m_anchors->noteWritten(place.anchor, *target, ready.size(), after->value);
    // LibreOffice tells of no caret in a window behind others, and leaves it before what is written there.
    if (!now->selection && place.anchor->isAtCaret && Platform::current().windows->active() != place.window)
        Platform::current().accessibility->select(place.field->element, {target->location + ready.size(), 0});
    return {written == Written::Yes ? Result::Written : Result::NotTaken, ready,
            after && isCut(ready, now->value, *target, after->value)};
}

/// Which part of the window in front has the keys, if that is another than `place` tells. Of windows behind it nobody knows.
static std::optional<FocusedField> otherField(const TextPlace &place)
{
    if (!place.field || !place.field->takesText() || Platform::current().windows->active() != place.window)
        return {};
    const auto focused = FocusedField::of(place.app->pid);
    const auto field = focused ? std::optional(focused->atCaret()) : std::nullopt;
    if (field && field->isCell() && place.isCell()) // its program names now the cell, now the sheet
        return {};
    return field && field->element != place.field->element ? field : std::nullopt;
}

/// Only its menus tell.
static bool isSearchOfEmacs(const RunningApplication &app)
{
    if (!app.name.contains("emacs"_L1, Qt::CaseInsensitive))
        return false;
    const Accessibility &accessibility = *Platform::current().accessibility;
    const auto root = accessibility.application(app.pid);
    QList<AccessibleElement> parts = root ? accessibility.children(*root) : QList<AccessibleElement>();
    for (int depth = 0; depth < 4; ++depth) { // windows, boxes, menu bars, menus
        if (std::ranges::count(accessibility.details(parts), u"Isearch"_s, &AccessibleDetails::title) > 0)
            return true;
        QList<AccessibleElement> inner;
        for (const AccessibleElement &part : parts)
            inner += accessibility.children(part);
        parts = inner;
    }
    return false;
}

FieldWriter::Outcome FieldWriter::paste(const std::function<bool()> &isUndisturbed) const
{
    using enum PasswordPrompt;
    // A shell would show the password. Words that perhaps are none must not be lost.
    if (!m_text.place.window || (m_text.place.prompt == Sure && m_text.place.presentPrompt() < Perhaps))
        return {Result::NotThere, m_text.words};
    const std::scoped_lock turn(m_anchors->turn(m_text.place.app->pid));
    const TextPlace place = presentPlace();
    // Whatever was dictated since has replaced it.
    const bool isSelectionReplaced = place.isSelectionWider && !m_text.previous.isEmpty();
    const auto other = isSelectionReplaced ? std::nullopt : otherField(place);

    QString ready = m_text.words;
    const bool isTerminal = place.isTerminal();
    const auto now = place.anchor && !isTerminal && !isSelectionReplaced ? place.field->text() : std::nullopt;
    std::optional<TextRange> target;
    if (now) {
        target = range(*now);
        if (!target)
            return {Result::NotThere, m_text.words};
        ready = fitted(now->value.left(target->location), now->value.mid(target->location + target->length));
    } else if (place.isCell() && !m_text.previous.isEmpty()) {
        ready = m_text.previous + fitted(m_text.previous, {}); // what is pasted replaces the cell's text
    } else if (!place.isSecret() && SentenceSpacing::needsSpaceBetween(m_text.previous, m_text.words)) {
        ready.prepend(u' ');
    }
    // In some browsers the keys go along with the caret: the password that he types would be seen in the former field.
    if (other && (!target || other->details.isSecure))
        return {Result::NotThere, m_text.words};

    Accessibility &accessibility = *Platform::current().accessibility;
    const auto typedIn = other ? other->text() : now;
    const bool hasCaret = typedIn && typedIn->selection; // a page that the user only reads has none
    TextRange caret = hasCaret ? *typedIn->selection : TextRange();
    const bool isElsewhere =
        other || (target && now->selection && (caret.location != target->location || caret.length != target->length));
    const auto isSelectionWide = [&] { return now && accessibility.isSelectionWider(place.field->element); };
    // Of such a selection only one paragraph's share could be selected anew.
    if (now && place.isSelectionWider && (isElsewhere || !isSelectionWide()))
        return {Result::NotThere, m_text.words};
    const DesktopWindow window{.id = place.window, .ownerPid = place.app->pid};
    if (isTerminal && Platform::current().terminals->endScrolling(window, ready))
        return {Result::Written, ready};
    if (!isUndisturbed())
        return {Result::Disturbed, m_text.words};
    const auto giveCaretBack = qScopeGuard([&] {
        if (isElsewhere && hasCaret)
            accessibility.select(other ? other->element : place.field->element, caret);
        else if (other && other->details.role != "AXWebArea"_L1)
            accessibility.focus(other->element); // such as a button, which the user is about to press
    });
    if (isElsewhere && !accessibility.select(place.field->element, *target))
        return {Result::NotThere, m_text.words};
    if (other && otherField(place)) // between paragraphs the keys go along with the caret, between fields they don't
        return {Result::NotThere, m_text.words};
    using enum FocusedField::Into;
    const RunningApplication &app = *place.app;
    const bool isPage = InsertTargetPolicy::looksLikeBrowser(app.bundleIdentifier, app.name);
    const auto into = isPage && (!place.field || isTerminal)          ? UnknownPage
        : isTerminal || InsertTargetPolicy::pastesSelection(app.name) ? Terminal
        : isSearchOfEmacs(app)                                        ? EmacsSearch
                                                                      : Field;
    bool isDisturbed = false; // to take over the clipboard needs a moment, too
    const auto mayPress = [&] { return !(isDisturbed = !isUndisturbed()); };
    if (!FocusedField::paste(ready, place.window, into, {}, mayPress))
        return {isDisturbed ? Result::Disturbed : Result::NotTaken, isDisturbed ? m_text.words : ready};
    if (isTerminal || (!now && place.isCell()))
        return {Result::Written, ready};
    if (!place.field || place.isSecret())
        return {Result::Taken, ready};

    const QDeadlineTimer end(appearingTime), lastEnd(longestAppearingTime);
    std::optional<AccessibleText> after;
    const bool tellsOnlyPart = place.field->details.tellsOnlyPart; // which changes also as the caret moves
    // The same words again only end the selection that they replace.
    const bool isRepeated = target && ready == QStringView(now->value).mid(target->location, target->length);
    const auto isReplaced = [&] { return after->selection && after->selection->length != target->length; };
    const auto hasChanged = [&] {
        return after && (after->value != now->value || (isRepeated && isReplaced()))
            && (!tellsOnlyPart || isInNewLine(place, ready));
    };
    const auto isWhole = [&] { return hasChanged() && !isCut(ready, now->value, *target, after->value); };
    // Of what stands in a paragraph only that tells.
    const auto tellsAll = [&] {
        return after && !place.field->isInPage && !after->value.contains(QChar::ObjectReplacementCharacter);
    };
    const auto isSeen = [&] {
        after = now ? place.field->text() : std::nullopt;
        return isWhole() || (!tellsAll() && isInNewLine(place, ready));
    };
    const auto mayStillCome = [&] { return tellsAll() && !hasChanged() && !lastEnd.hasExpired(); };
    while (!isSeen() && (!end.hasExpired() || mayStillCome())) // a busy program has taken it and tells later
        QThread::msleep(20);
    if (now && place.isSelectionWider && !isSelectionWide()) // its paragraphs have become one
        return {Result::Written, ready};
    if (!hasChanged())
        return {tellsAll() ? Result::NotTaken : isInNewLine(place, ready) ? Result::Written : Result::Taken, ready};
    m_anchors->noteWritten(place.anchor, *target, ready.size(), after->value);
    if (!other && caret.location > target->location)
        caret.location += ready.size() - target->length;
    return {Result::Written, ready, !isWhole()};
}
