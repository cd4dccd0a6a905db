#include "Sessions/Orders/EditorChat.h"

#include "Dictation/Input/FocusedField.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto lookPause = 15ms;
constexpr auto modifierTime = 2s;
const QString heldModifier = u"a key such as Shift or Ctrl is held down"_s;

struct Chat
{
    WindowId window = 0;
    AccessibleElement field;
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

/// The editor's window, though the user may have turned to another program. If the editor has several, only its
/// active one is sure to hold the focused field.
std::optional<DesktopWindow> windowAt(const EditorChat::Address &address)
{
    QList<DesktopWindow> windows = Platform::current().windows->all();
    windows.removeIf([&](const DesktopWindow &window) { return window.ownerPid != address.pid || window.layer != 0; });
    const auto window = windows.size() == 1 ? windows.constFirst() : FocusedField::activeWindow(address.pid);
    const bool isMeant =
        window && (address.titleWord.isEmpty() || ProjectFolders::isNamedIn(window->title, address.titleWord));
    return isMeant ? window : std::nullopt;
}

std::optional<Chat> focusedChat(const EditorChat::Address &address)
{
    const auto window = windowAt(address);
    const auto field = window ? FocusedField::of(address.pid) : std::nullopt;
    const bool isText = field && field->details.isEditable && field->details.role == "AXTextArea"_L1;
    if (!isText || !EditorChat::isChat(Platform::current().accessibility->landmarks(field->element)))
        return {};
    return Chat{window->id, field->element};
}

/// Whether the field holds just this text, and has the focus within its window: the user may write in another one.
bool holds(const Chat &chat, const QString &text)
{
    return Platform::current().accessibility->details({chat.field}).constFirst().isFocused
        && wholeText(chat.field).simplified() == text;
}

/// Asks again and again; false if the condition does not come true within the limit.
QCoro::Task<bool> isSoon(std::function<bool()> condition, Clock::Duration limit)
{
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + limit;;) {
        if (co_await Background::ResultOf(condition))
            co_return true;
        if (clock.elapsed() >= end)
            co_return false;
        co_await clock.sleep(lookPause);
    }
}

/// Waits until the user holds no modifier: keys that the program presses let go of Shift, and the user's capital
/// letters would become small ones.
QCoro::Task<bool> letsGoOfModifiers()
{
    const Platform &platform = Platform::current();
    for (const auto end = platform.clock->elapsed() + modifierTime; platform.keys->modifiers();) {
        if (platform.clock->elapsed() >= end)
            co_return false;
        co_await platform.clock->sleep(lookPause);
    }
    co_return true;
}

QCoro::Task<> endPasteOnceSeen(Chat chat, QString line, std::stop_source paste)
{
    while (!paste.stop_requested()) {
        co_await Platform::current().clock->sleep(lookPause, paste.get_token());
        if (!paste.stop_requested() && co_await Background::ResultOf([=] { return holds(chat, line); }))
            paste.request_stop();
    }
}

/// Pastes the line. The clipboard is the user's again as soon as the text stands in the field.
QCoro::Task<bool> paste(Chat chat, QString line)
{
    std::stop_source end;
    auto watch = endPasteOnceSeen(chat, line.simplified(), end);
    const bool isFetched = co_await Background::ResultOf([line, window = chat.window, arrived = end.get_token()] {
        return FocusedField::paste(line, window, FocusedField::Into::Field, arrived);
    });
    end.request_stop();
    co_await watch;
    co_return isFetched;
}

bool pressReturn(const Chat &chat)
{
    const Platform &platform = Platform::current();
    return platform.keys->postChordTo(chat.window, {Key::enter});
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
    std::optional<Chat> chat;
    const auto find = [&] { return (chat = focusedChat(address)).has_value(); };
    if (!co_await isSoon(find, 500ms))
        co_return ended(TerminalDelivery::NotSent,
                        u"its chat field was not seen to have the keys; click into it and ask again, and if that "
                        "doesn't help, restart the editor once"_s);
    const auto holding = [chat = *chat](const QString &text) { return [=] { return holds(chat, text); }; };
    if (!co_await isSoon(holding({}), 0ms))
        co_return ended(TerminalDelivery::NotSent, u"its chat field holds a draft"_s);
    if (!co_await letsGoOfModifiers())
        co_return ended(TerminalDelivery::NotSent, heldModifier);
    if (stop.stop_requested())
        co_return ended(TerminalDelivery::NotSent, u"the hand-off was stopped"_s);
    if (!co_await paste(*chat, line))
        co_return ended(TerminalDelivery::NotSent, u"it did not take the paste"_s);

    const auto isFilled = holding(line.simplified());
    if (!co_await isSoon(isFilled, 1500ms))
        co_return ended(TerminalDelivery::NotSubmitted, u"the text was not seen in its chat field"_s);
    if (!co_await mayPressReturn() || stop.stop_requested())
        co_return ended(TerminalDelivery::NotSubmitted, u"it was no longer ready for it"_s);
    if (!co_await letsGoOfModifiers())
        co_return ended(TerminalDelivery::NotSubmitted, heldModifier);
    if (!co_await isSoon(isFilled, 0ms) || !pressReturn(*chat))
        co_return ended(TerminalDelivery::NotSubmitted, u"the keyboard went elsewhere"_s);
    if (!co_await isSoon(holding({}), 1500ms))
        co_return ended(TerminalDelivery::Unconfirmed, u"its chat was not seen to take the Return"_s);
    co_return ended(TerminalDelivery::Sent);
}
