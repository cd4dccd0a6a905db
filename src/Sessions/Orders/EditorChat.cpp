#include "Sessions/Orders/EditorChat.h"

#include "Dictation/Input/FocusedField.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr KeyCode returnKey = 36;
constexpr auto lookPause = 15ms;

struct Input
{
    WindowId window = 0;
    AccessibleElement element;
    QString text;

    bool operator==(const Input &) const = default;
};

/// In a web page's text, U+FFFC marks where each paragraph within it belongs.
QString wholeText(const AccessibleElement &element, int depth = 0)
{
    const Accessibility &accessibility = *Platform::current().accessibility;
    QString text = accessibility.text(element).value_or(AccessibleText()).value;
    if (!text.contains(QChar::ObjectReplacementCharacter) || depth > 4)
        return text;
    text.remove(QChar::ObjectReplacementCharacter);
    for (const AccessibleElement &child : accessibility.children(element))
        text += wholeText(child, depth + 1);
    return text;
}

/// What surrounds a field takes long to read, and need not be read again for the one that is `known` to be a chat.
std::optional<Input> focusedChat(const EditorChat::Address &address, const std::optional<AccessibleElement> &known)
{
    const auto window = FocusedField::activeWindow(address.pid);
    if (!window || (!address.titleWord.isEmpty() && !Text::containsWord(window->title, address.titleWord)))
        return {};
    const auto field = FocusedField::of(address.pid);
    if (!field || !field->details.isEditable || field->details.role != "AXTextArea"_L1)
        return {};
    if (field->element != known && !EditorChat::isChat(Platform::current().accessibility->landmarks(field->element)))
        return {};
    return Input{window->id, field->element, wholeText(field->element).simplified()};
}

/// Looks again and again until `holds`; none if it never does.
QCoro::Task<std::optional<Input>> awaitChat(EditorChat::Address address, std::optional<AccessibleElement> known,
                                            std::function<bool(const Input &)> holds, Clock::Duration limit)
{
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + limit;;) {
        const auto input = co_await Background::ResultOf([=] { return focusedChat(address, known); });
        if (input && holds(*input))
            co_return input;
        if (clock.elapsed() >= end)
            co_return std::nullopt;
        co_await clock.sleep(lookPause);
    }
}

QCoro::Task<> endPasteOnceSeen(EditorChat::Address address, Input filled, std::stop_source paste)
{
    for (;;) {
        co_await Platform::current().clock->sleep(lookPause, paste.get_token());
        if (paste.stop_requested())
            co_return;
        if (co_await Background::ResultOf([=] { return focusedChat(address, filled.element); }) == filled)
            paste.request_stop();
    }
}

/// The editor keeps the clipboard only until the text stands in its field.
QCoro::Task<bool> paste(EditorChat::Address address, QString line, Input filled)
{
    std::stop_source end;
    auto watch = endPasteOnceSeen(address, filled, end);
    const bool isFetched = co_await Background::ResultOf([line, window = filled.window, arrived = end.get_token()] {
        return FocusedField::paste(line, window, FocusedField::Into::Field, arrived);
    });
    end.request_stop();
    co_await watch;
    co_return isFetched;
}

TerminalDelivery ended(TerminalDelivery::Outcome outcome, const QString &reason = {})
{
    return {outcome, TerminalDelivery::Road::Keys, reason};
}

} // namespace

bool EditorChat::isChat(const QStringList &landmarks)
{
    const QString marks = landmarks.join(u' ').toLower();
    // "aislash" begins the style classes of Cursor's prompt.
    return Text::containsAny(marks, {u"chat", u"composer", u"aislash"})
        && !Text::containsAny(marks, {u"terminal", u"xterm", u"monaco-editor", u"dialog"});
}

QCoro::Task<TerminalDelivery> EditorChat::sendLine(Address address, QString line,
                                                   Terminals::MayPressReturn mayPressReturn, std::stop_token stop)
{
    const auto empty = co_await awaitChat(address, {}, [](const Input &) { return true; }, 500ms);
    if (!empty)
        co_return ended(TerminalDelivery::NotSent,
                        u"its chat field was not seen to have the keys; click into it and ask again, and if that "
                        "doesn't help, restart the editor once"_s);
    if (!empty->text.isEmpty())
        co_return ended(TerminalDelivery::NotSent, u"its chat field holds a draft"_s);
    if (stop.stop_requested())
        co_return ended(TerminalDelivery::NotSent, u"the hand-off was stopped"_s);
    const Input filled{empty->window, empty->element, line.simplified()};
    if (!co_await paste(address, line, filled))
        co_return ended(TerminalDelivery::NotSent, u"it did not take the paste"_s);

    const auto isFilled = [filled](const Input &input) { return input == filled; };
    if (!co_await awaitChat(address, filled.element, isFilled, 1500ms))
        co_return ended(TerminalDelivery::NotSubmitted, u"the text was not seen in its chat field"_s);
    if (!co_await mayPressReturn() || stop.stop_requested())
        co_return ended(TerminalDelivery::NotSubmitted, u"it was no longer ready for it"_s);
    if (!co_await awaitChat(address, filled.element, isFilled, 0ms)
        || !Platform::current().keys->postChord({returnKey}))
        co_return ended(TerminalDelivery::NotSubmitted, u"the keyboard went elsewhere"_s);
    if (!co_await awaitChat(address, filled.element, [](const Input &input) { return input.text.isEmpty(); }, 1500ms))
        co_return ended(TerminalDelivery::Unconfirmed, u"its chat was not seen to take the Return"_s);
    co_return ended(TerminalDelivery::Sent);
}
