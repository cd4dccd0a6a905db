#include "Dictation/Input/TextAnchors.h"

#include <algorithm>

std::mutex &TextAnchors::turn(int pid)
{
    const std::scoped_lock lock(m_guard);
    return m_turns[pid];
}

TextAnchors::Held TextAnchors::drop(const AccessibleElement &field, const AccessibleText &text)
{
    const std::scoped_lock lock(m_guard);
    const TextRange range = text.selection.value_or(TextRange{text.value.size(), 0});
    const auto anchor = std::make_shared<Anchor>(Anchor{field, text.value, range});
    m_anchors << anchor;
    return anchor;
}

QList<TextAnchors::Held> TextAnchors::of(const AccessibleElement &field)
{
    m_anchors.removeIf([](const std::weak_ptr<Anchor> &anchor) { return anchor.expired(); });
    QList<Held> found;
    for (const auto &each : std::as_const(m_anchors)) {
        if (const Held anchor = each.lock(); anchor && anchor->field == field)
            found << anchor;
    }
    return found;
}

TextRange TextAnchors::find(const Held &anchor, const QString &text)
{
    const std::scoped_lock lock(m_guard);
    for (const Held &each : of(anchor->field)) {
        each->range = moved(each->range, each->text, text);
        each->isAtCaret &= each->text == text;
        each->text = text;
    }
    return anchor->range;
}

void TextAnchors::noteWritten(const Held &anchor, TextRange written, qsizetype length, const QString &textAfter)
{
    const std::scoped_lock lock(m_guard);
    const qsizetype writtenEnd = written.location + written.length;
    for (const Held &each : of(anchor->field)) {
        TextRange &range = each->range;
        const bool isReplaced =
            written.length > 0 && range.location < writtenEnd && range.location + range.length > written.location;
        if (isReplaced || range.location == written.location)
            range = {written.location + length, isReplaced ? 0 : range.length};
        else if (range.location > written.location)
            range.location += length - written.length;
        range.location = std::clamp<qsizetype>(range.location, 0, textAfter.size());
        range.length = std::min(range.length, textAfter.size() - range.location);
        each->text = textAfter;
    }
}

void TextAnchors::moveTo(const Held &anchor, const AccessibleElement &field)
{
    const std::scoped_lock lock(m_guard);
    for (const Held &each : of(anchor->field))
        each->field = field;
}

/// Writing programs correct a word, its first letter above all, once the user has gone on to the next one.
TextRange TextAnchors::moved(TextRange range, const QString &from, const QString &to)
{
    const auto isSame = [](QChar one, QChar other) { return one.toCaseFolded() == other.toCaseFolded(); };
    const qsizetype shorter = std::min(from.size(), to.size());
    const qsizetype before =
        std::mismatch(from.begin(), from.begin() + shorter, to.begin(), isSame).first - from.begin();
    const auto behind = std::mismatch(from.rbegin(), from.rbegin() + (shorter - before), to.rbegin(), isSame).first;
    const qsizetype after = behind - from.rbegin();
    const auto place = [&](qsizetype location) {
        if (location <= before)
            return location;
        const qsizetype end = to.size() - std::min(after, from.size() - location);
        const qsizetype wordStart = from.lastIndexOf(u' ', location - 1) + 1;
        const bool isWordCorrected = before >= wordStart && from.size() - after > wordStart;
        const qsizetype wordEnd = isWordCorrected ? to.indexOf(u' ', before + 1) : -1;
        return wordEnd < 0 ? end : std::min(wordEnd, end);
    };
    const qsizetype start = place(range.location);
    return {start, std::max(place(range.location + range.length) - start, qsizetype(0))};
}
