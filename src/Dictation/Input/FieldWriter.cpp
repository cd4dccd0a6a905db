#include "Dictation/Input/FieldWriter.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

#include <QScopeGuard>
#include <QThread>

#include <thread>

using namespace Qt::StringLiterals;

static bool isOneLine(const TextPlace &place)
{
    return place.isCell()
        || (place.field && Text::isAmong(place.field->details.role, {u"AXTextField", u"AXComboBox", u"AXIncrementor"}));
}

/// Whether a few words there are no sentence.
static bool takesTitle(const FieldWriter::Text &text)
{
    return text.isSpeech && isOneLine(text.place);
}

/// Editors of web pages and mails make another space of the one at the end once something follows.
static bool beginsWith(QString text, QString beginning)
{
    return text.replace(QChar::Nbsp, u' ').startsWith(beginning.replace(QChar::Nbsp, u' '));
}

/// Where the text goes: where the user spoke, in place of the text that was selected there. If what stands before that
/// has changed, it goes to the caret, and leaves a newer selection alone. None if the text to be rewritten has gone.
std::optional<TextRange> FieldWriter::target(const AccessibleElement &paragraph, const AccessibleText &now) const
{
    const auto isSpokenInto = [&](TextRange range) {
        return now.value.mid(range.location, range.length) == m_text.place.selectedText;
    };
    if (m_text.mustFindSelection)
        return isSpokenInto(m_text.place.selection) ? std::optional(m_text.place.selection) : std::nullopt;
    const TextRange selected = now.selection.value_or(TextRange{now.value.size(), 0});
    const SpokenBehind *before = m_text.place.before.get();
    if (before && before->paragraph == paragraph && selected.location > before->text.size()
        && beginsWith(now.value, before->text)) {
        const TextRange spoken{before->text.size(), m_text.place.selectedText.size()};
        return isSpokenInto(spoken) ? spoken : TextRange{spoken.location, 0};
    }
    return isSpokenInto(selected) ? selected : TextRange{selected.location + selected.length, 0};
}

/// The next texts follow this one and its Return, also if they were spoken before it came.
void FieldWriter::noteWritten(const AccessibleElement &paragraph, TextRange target, const QString &words) const
{
    const QString toCome = m_text.returns.isTooLate ? QString() : m_text.returns.lineBreaks();
    for (const auto &each : m_turns->of(m_text.place.app->pid).awaited) {
        const auto next = each.lock();
        if (next && next->paragraph == paragraph && next->text.size() >= target.location)
            next->text.replace(target.location, target.length, words + toCome);
    }
}

/// The words with the spaces and capitals that their place needs. An editor that draws its text itself looks like an
/// empty field, so there the text that was written last counts.
QString FieldWriter::fitted(const AccessibleText &now, TextRange target, const QString &previous) const
{
    QString before = now.value.isEmpty() ? previous : now.value.left(target.location);
    const bool hasGoneOn = now.selection && now.selection->location > target.location + target.length;
    const bool endsLine = m_text.returns.isTooLate && hasGoneOn && !isOneLine(m_text.place);
    const QString lineEnd = endsLine ? m_text.returns.lineBreaks() : QString();
    const QString after = lineEnd + now.value.mid(target.location + target.length);
    if (!m_text.isSpeech)
        return SentenceSpacing::fitted(before, m_text.words, after);
    QString words = m_text.words, missing;
    if (takesTitle(m_text)) {
        missing = SentenceSpacing::missingPeriod(before, m_text.last);
        before += missing;
        words = SentenceSpacing::asTitle(words, before);
    }
    words =
        SentenceSpacing::withinSentence(before, words, m_text.place.selectedText, after, *m_spelling, m_text.language);
    return missing + SentenceSpacing::fitted(before, words, after) + lineEnd;
}

FieldWriter::Result FieldWriter::write() const
{
    const TextPlace &place = m_text.place;
    const bool isReplacing = !place.selectedText.isEmpty() || place.isSelectionWider; // a paste is undone in one step
    if (!place.field || place.isTerminal() || place.isSecret() || isReplacing
        || InsertTargetPolicy::prefersClipboardPaste(place.app->bundleIdentifier, place.app->name))
        return Result::NeedsKeys;

    const std::scoped_lock turn(m_turns->of(place.app->pid).turn);
    const FocusedField field = place.field->atCaret();
    const auto now = field.text();
    const auto target = now ? this->target(field.element, *now) : std::nullopt;
    if (!target)
        return Result::NeedsKeys;
    const QString words = fitted(*now, *target, m_text.previous);
    switch (field.setTextOnElement(words, *target)) {
    case Written::Yes: noteWritten(field.element, *target, words); return Result::Written;
    case Written::Unknown: return Result::NotTaken;
    case Written::No: break;
    }
    return Result::NeedsKeys;
}

static bool isSameField(const TextPlace &place, const FocusedField &now)
{
    if (!place.field || !place.field->takesText()) // its program didn't tell
        return !now.details.isSecure;
    return now.element == place.field->element || (now.isCell() && place.isCell());
}

/// For a field that the user has left for another one of that window.
static bool turnBackTo(const TextPlace &place)
{
    if (!place.field || !place.field->takesText())
        return false;
    Accessibility &accessibility = *Platform::current().accessibility;
    const AccessibleElement &element = place.field->element;
    if (!accessibility.focus(element))
        return false;
    for (int tries = 0; tries < 15; ++tries) { // a page in a hidden tab never has the focus
        if (accessibility.details({element}).constFirst().isFocused)
            return true;
        QThread::msleep(20);
    }
    return false;
}

/// Once the pasted text is there, which may have begun a new paragraph, the user goes on behind what he has typed.
static void giveBackCaret(const std::stop_token &isPasted, const FocusedField &field,
                          const AccessibleElement &paragraph, const AccessibleText &before, TextRange target)
{
    const qsizetype end = target.location + target.length;
    for (bool isLast = false; !isLast; QThread::msleep(10)) {
        isLast = isPasted.stop_requested(); // then the paragraph looks as before, as the new one may
        const FocusedField here = field.atCaret();
        const auto now = here.text();
        const TextRange caret = now ? now->selection.value_or(TextRange()) : TextRange();
        const bool isThere = now && (isLast || here.element != paragraph || now->value != before.value);
        if (isThere && now->value.size() - caret.location == before.value.size() - end) {
            const qsizetype typed = before.selection->location - end;
            Platform::current().accessibility->select(here.element, {caret.location + typed, before.selection->length});
            return;
        }
    }
}

FieldWriter::Result FieldWriter::paste(const std::function<bool()> &isUndisturbed) const
{
    const Platform &platform = Platform::current();
    const TextPlace &place = m_text.place;
    const DesktopWindow window{.id = place.window, .ownerPid = place.app->pid};
    // Once a password's prompt is over, the shell would show the password.
    if (!place.window || (place.isPrompt && !platform.terminals->readsUnseen(window)))
        return Result::NotThere;

    const std::scoped_lock turn(m_turns->of(place.app->pid).turn);
    const bool isTerminal = place.isTerminal();
    auto field = isTerminal ? std::nullopt : place.field;
    std::optional<FocusedField> left;
    const auto giveBackFocus = qScopeGuard([&] {
        if (left)
            platform.accessibility->focus(left->element);
    });
    if (isTerminal) {
        platform.terminals->endScrolling(window);
    } else if (platform.windows->active() == place.window) { // others don't tell which field has the keys
        const auto focused = FocusedField::of(place.app->pid);
        if (focused && !isSameField(place, *focused)) {
            left = focused;
            if (!turnBackTo(place))
                return Result::NotThere;
        } else if (focused) {
            field = focused;
        }
    }

    const QString previous = left ? QString() : m_text.previous; // that may stand in the field that he has left
    QString ready = takesTitle(m_text) ? SentenceSpacing::asTitle(m_text.words) : m_text.words;
    const auto paragraph = field ? std::optional(field->atCaret()) : std::nullopt;
    const auto now = paragraph ? paragraph->text() : std::nullopt;
    std::optional<TextRange> target;
    if (now) {
        target = this->target(paragraph->element, *now);
        const TextRange selected = now->selection.value_or(target.value_or(TextRange()));
        if (!target || (selected != *target && !platform.accessibility->select(paragraph->element, *target)))
            return Result::NotThere;
        ready = fitted(*now, *target, previous);
    } else if (m_text.mustFindSelection) {
        return Result::NotThere;
    } else if (isTerminal && m_text.isSpeech && !place.isSecret() && platform.terminals->readsCommands(window)) {
        ready = SentenceSpacing::fitted(m_text.previous, SentenceSpacing::asCommand(m_text.words, m_text.previous), {});
    } else if (!place.isSecret() && !place.isCell()) {
        ready = fitted({}, {}, previous);
    }

    const RunningApplication &app = *place.app;
    const bool isPage = InsertTargetPolicy::looksLikeBrowser(app.bundleIdentifier, app.name);
    const auto into = !isTerminal ? FocusedField::Into::Field
        : isPage                  ? FocusedField::Into::TerminalInPage
                                  : FocusedField::Into::Terminal;
    const bool hasGoneOn = target && now->selection && now->selection->location > target->location + target->length;
    std::jthread goingBack;
    bool isDisturbed = false; // the user may also type while the clipboard is taken over
    const auto mayPress = [&] {
        isDisturbed = !isUndisturbed();
        if (!isDisturbed && hasGoneOn) // he may type on at any moment
            goingBack = std::jthread(giveBackCaret, *field, paragraph->element, *now, *target);
        return !isDisturbed;
    };
    const bool isFetched = FocusedField::paste(ready, place.window, into, {}, mayPress);
    if (isFetched && target)
        noteWritten(paragraph->element, *target, ready);
    else if (target && now->selection && now->selection != target)
        platform.accessibility->select(paragraph->element, *now->selection); // the user types on there
    if (isFetched)
        return left ? Result::WrittenAside : Result::Written;
    return isDisturbed ? Result::Disturbed : Result::NotTaken;
}
