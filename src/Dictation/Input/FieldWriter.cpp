#include "Dictation/Input/FieldWriter.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"

#include <QThread>

#include <thread>

using namespace Qt::StringLiterals;

std::optional<FieldWriter::Target> FieldWriter::caretIn(const FocusedField &field)
{
    if (field.isCell())
        return {}; // a paste replaces its text
    const FocusedField paragraph = field.atCaret();
    const auto now = paragraph.text();
    return now ? std::optional(Target{paragraph, *now, now->selection.value_or(TextRange{now->value.size(), 0})})
               : std::nullopt;
}

std::optional<FieldWriter::Target> FieldWriter::whereSpoken() const
{
    const SpokenBetween *spoken = m_text.place.spoken.get();
    if (!spoken)
        return {};
    const FocusedField paragraph = spoken->paragraphNow();
    const auto now = paragraph.text();
    const auto location = now ? spoken->locationIn(now->value) : std::nullopt;
    return location ? std::optional(Target{paragraph, *now, {*location, m_text.place.selectedText.size()}})
                    : std::nullopt;
}

/// Where the text goes: where the user spoke, in place of the text that was selected there. If that is gone, it goes to
/// the caret, and leaves a newer selection alone. None if the text to be rewritten is gone.
std::optional<FieldWriter::Target> FieldWriter::target(const Target &caret) const
{
    const auto isSpokenInto = [this](const Target &each) {
        return each.now.value.mid(each.range.location, each.range.length) == m_text.place.selectedText;
    };
    if (const auto spoken = whereSpoken(); spoken && isSpokenInto(*spoken))
        return spoken;
    if (isSpokenInto(caret))
        return caret;
    if (m_text.mustFindSelection)
        return {};
    return Target{caret.paragraph, caret.now, {caret.range.location + caret.range.length, 0}};
}

/// The next texts follow this one, also if they were spoken before it came.
void FieldWriter::noteWritten(const Target &target, const QString &words) const
{
    const auto &[paragraph, now, range] = target;
    for (const auto &each : m_turns->of(m_text.place.app->pid).awaited) {
        const auto next = each.lock();
        const bool isThere = next && next->paragraphNow().element == paragraph.element;
        const auto location = isThere ? next->locationIn(now.value) : std::nullopt;
        if (location && *location >= range.location)
            *next = {paragraph, now.value.left(*location).replace(range.location, range.length, words),
                     now.value.mid(*location)};
    }
}

/// The words with the spaces and capitals that their place needs. An editor that draws its text itself looks like an
/// empty field, so there the `last` text counts.
QString FieldWriter::fitted(const Target &target, const QString &last) const
{
    if (m_text.mustFindSelection) // "name" of "obj.name", rewritten in capitals
        return m_text.words;
    const auto &[paragraph, now, range] = target;
    const QString before = now.value.isEmpty() ? last : now.value.left(range.location);
    const QString after = now.value.mid(range.location + range.length);
    const QString words = m_text.isSpeech
        ? SentenceSpacing::withinSentence(before, m_text.words, m_text.place.selectedText, after)
        : m_text.words;
    return SentenceSpacing::fitted(before, words, after);
}

FieldWriter::Result FieldWriter::write() const
{
    const TextPlace &place = m_text.place;
    const bool isReplacing = !place.selectedText.isEmpty() || place.isSelectionWider; // a paste is undone in one step
    if (!place.field || place.isTerminal() || place.isSecret() || isReplacing
        || InsertTargetPolicy::prefersClipboardPaste(place.app->bundleIdentifier, place.app->name))
        return Result::NeedsKeys;

    const std::scoped_lock turn(m_turns->of(place.app->pid).turn);
    const auto caret = caretIn(*place.field);
    const auto target = caret ? this->target(*caret) : std::nullopt;
    if (!target)
        return Result::NeedsKeys;
    const QString words = fitted(*target, {});
    switch (target->paragraph.setTextOnElement(words, target->range)) {
    case Written::Yes: noteWritten(*target, words); return Result::Written;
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

/// Once the pasted text is there, the user goes on where he was writing.
void FieldWriter::giveBackCaret(const std::stop_token &isPasted, const Target &written, const Target &caret)
{
    for (bool isLast = false; !isLast; QThread::msleep(10)) {
        isLast = isPasted.stop_requested();
        const auto now = written.paragraph.text();
        if (!now || now->value == written.now.value)
            continue;
        const qsizetype length = written.range.length + now->value.size() - written.now.value.size();
        const bool isSame = caret.paragraph.element == written.paragraph.element;
        Platform::current().accessibility->select(
            caret.paragraph.element, isSame ? caret.now.selectionAfter(written.range, length) : caret.range);
        return;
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
    if (isTerminal) {
        platform.terminals->endScrolling(window);
    } else if (platform.windows->active() == place.window) { // others don't tell which field has the keys
        const auto focused = FocusedField::of(place.app->pid);
        if (focused && !isSameField(place, *focused))
            return Result::NotThere; // the user would type into the wrong field while this one had the keys
        field = focused ? focused : field;
    }

    QString ready = m_text.words;
    const auto caret = field ? caretIn(*field) : std::nullopt;
    const auto target = caret ? this->target(*caret) : std::nullopt;
    const bool isElsewhere =
        target && (target->paragraph.element != caret->paragraph.element || target->range != caret->range);
    const QString last = isElsewhere ? QString() : m_text.lastInWindow; // that stands at the caret
    if (caret) {
        if (!target || (isElsewhere && !platform.accessibility->select(target->paragraph.element, target->range)))
            return Result::NotThere;
        ready = fitted(*target, last);
    } else if (m_text.mustFindSelection) {
        return Result::NotThere;
    } else if (!place.isSecret() && !place.isCell()) {
        ready = fitted({}, last);
    }

    const RunningApplication &app = *place.app;
    const bool isPage = InsertTargetPolicy::looksLikeBrowser(app.bundleIdentifier, app.name);
    const auto into = !isTerminal ? FocusedField::Into::Field
        : isPage                  ? FocusedField::Into::TerminalInPage
                                  : FocusedField::Into::Terminal;
    std::jthread goingBack;
    bool isDisturbed = false; // the user may also type while the clipboard is taken over
    const auto mayPress = [&] {
        isDisturbed = !isUndisturbed();
        if (!isDisturbed && isElsewhere) // he may type on at any moment
            goingBack = std::jthread(giveBackCaret, *target, *caret);
        return !isDisturbed;
    };
    const bool isFetched = FocusedField::paste(ready, place.window, into, {}, mayPress);
    if (isFetched && target)
        noteWritten(*target, ready);
    else if (isElsewhere)
        platform.accessibility->select(caret->paragraph.element, caret->range); // the user types on there
    return isFetched ? Result::Written : isDisturbed ? Result::Disturbed : Result::NotTaken;
}
