#include "Dictation/Input/TextInjector.h"

#include "Desktop/AccessibilityGate.h"
#include "Dictation/Input/InsertTargetPolicy.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Safety/OutsideText.h"
#include "Settings/HotkeyBinding.h"

#include <QCoroFuture>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Method = std::optional<TextInjector::InsertMethod>;
using InsertMethod = TextInjector::InsertMethod;
using Writing = FieldWriter::Result;

constexpr ModifierFlags spoilingModifiers = Modifier::shift | Modifier::control | Modifier::option | Modifier::command;
constexpr KeyCode spaceKey = 49;

struct TypeLog
{
    TraceFile file{u"/tmp/brillhaven-type.log"_s};
};

static void logType(const QString &line)
{
    Platform &platform = Platform::current();
    platform.shared<TypeLog>().file.append(platform.clock->now().toString(Qt::ISODate) + u' ' + line);
    log(QString("[TypePaste] "_L1 + line));
}

static QCoro::Task<> waitForClearModifiers(Clock::Duration maxWait)
{
    const Platform &platform = Platform::current();
    const Clock::Duration end = platform.clock->elapsed() + maxWait;
    while ((platform.keys->modifiers() & spoilingModifiers) && platform.clock->elapsed() < end)
        co_await platform.clock->sleep(20ms);
}

/// A terminal's program would take control characters for keys: Return runs the line, and Ctrl+C ends the program.
static QString fitFor(const TextPlace &place, const QString &text)
{
    if (place.isTerminal())
        return OutsideText::oneLine(text);
    QString clean = text;
    clean.removeIf([](QChar c) { return c.category() == QChar::Other_Control && c != u'\n' && c != u'\t'; });
    return clean;
}

void TextInjector::leaveOnClipboard(const QString &text)
{
    const bool needsSpace = SentenceSpacing::needsSpaceBetween(m_onClipboard, text);
    m_onClipboard += needsSpace ? QString(u' ' + text) : text;
    Platform::current().pasteboard->setText(m_onClipboard);
}

QCoro::Task<Method> TextInjector::insertAfterDelay(Insertion insertion, Clock::Duration delay)
{
    insertion.text = fitFor(insertion.place, insertion.text);
    if (insertion.text.isEmpty() || !insertion.shouldInsert())
        co_return std::nullopt;
    m_lastErrorDetail.reset();

    const std::stop_token stop = m_life.token();
    insertion.shouldInsert = [stop, ask = insertion.shouldInsert] { return !stop.stop_requested() && ask(); };
    const Method method = co_await insertNow(insertion, delay);
    if (stop.stop_requested())
        co_return method;
    if (method == InsertMethod::ClipboardOnly && !insertion.place.isSecret())
        leaveOnClipboard(insertion.text);
    co_return method;
}

QCoro::Task<Method> TextInjector::insertNow(Insertion insertion, Clock::Duration delay)
{
    const std::stop_token stop = m_life.token();
    const TextPlace &place = insertion.place;
    const bool isTrusted = AccessibilityGate::isTrusted();
    if (!isTrusted && place.app
        && InsertTargetPolicy::prefersClipboardPaste(place.app->bundleIdentifier, place.app->name)) {
        m_lastErrorDetail = u"Accessibility not granted — required to paste into browsers"_s;
        co_return InsertMethod::ClipboardOnly;
    }
    if (!place.app || place.isOnOtherMachine())
        co_return InsertMethod::ClipboardOnly;

    // Made anew for each try, as the user may have typed meanwhile.
    const auto writer = [&] {
        return FieldWriter({insertion.text, place, lastIn(place), insertion.isSpeech, insertion.mustFindSelection},
                           m_turns);
    };
    if (Platform::current().windows->active() == place.window)
        co_await KeyFocus::shared().pauseInKeys(stop);
    if (!insertion.shouldInsert())
        co_return std::nullopt;
    Writing result = co_await Background::ResultOf([writer = writer()] { return writer.write(); });
    if (stop.stop_requested())
        co_return std::nullopt;
    if (result == Writing::Written) {
        noteInserted(place, {}); // nothing to remember: its field can be read
        co_return InsertMethod::Accessibility;
    }

    while (result == Writing::NeedsKeys || result == Writing::Disturbed) {
        co_await untilKeysAreFree(insertion, delay);
        if (!insertion.shouldInsert())
            co_return std::nullopt;
        if (place.isCell() && *m_touches != place.touches && Platform::current().windows->active() == place.window) {
            m_lastErrorDetail = u"Its cell may be another one by now"_s;
            co_return InsertMethod::ClipboardOnly;
        }
        const auto isUndisturbed = [touches = m_touches, before = m_touches->load()] { return *touches == before; };
        const auto paste = [writer = writer(), isUndisturbed] { return writer.paste(isUndisturbed); };
        noteInserted(place, insertion.text); // now, since the user may press Return as soon as the text is there
        result = co_await Background::ResultOf(paste);
        if (stop.stop_requested())
            co_return std::nullopt;
    }
    if (result != Writing::Written) {
        m_lastInWindow.remove(place.window);
        if (isTrusted && !place.isTerminal())
            m_lastErrorDetail = "Paste failed: "_L1
                + (result == Writing::NotTaken ? "the application did not take the text"_L1
                                               : "its field is no longer there"_L1);
        co_return InsertMethod::ClipboardOnly;
    }
    if (place.isTerminal()) {
        logType(u"paste terminal via PID ⌘V pid=%1"_s.arg(place.app->pid)); // no length: it may be a password's
        co_return InsertMethod::TerminalPaste;
    }
    logType(isTrusted ? u"paste gui via System Events"_s : u"paste gui via CGEvent ax=false"_s);
    co_return isTrusted ? InsertMethod::AppleScriptPaste : InsertMethod::ClipboardPaste;
}

/// Waits until the user neither types nor speaks.
QCoro::Task<> TextInjector::untilKeysAreFree(Insertion insertion, Clock::Duration delay)
{
    const std::stop_token stop = m_life.token();
    Clock &clock = *Platform::current().clock;
    co_await KeyFocus::shared().pauseInKeys(stop);
    while (insertion.shouldInsert() && insertion.isKeyHeld()) {
        while (insertion.shouldInsert() && insertion.isKeyHeld())
            co_await clock.sleep(50ms, stop);
        co_await clock.sleep(300ms, stop); // the user may type as soon as the key is up
        co_await KeyFocus::shared().pauseInKeys(stop);
    }
    if (insertion.shouldInsert())
        co_await waitForClearModifiers(delay);
}

/// The text before the new one, where it is known. What was only typed in a terminal may be an order to its program.
QString TextInjector::lastIn(const TextPlace &place) const
{
    const LastText last = m_lastInWindow.value(place.window);
    const bool isTyped = last.dictatedInto == 0 && !place.isTerminal();
    return isTyped || (place.app && place.app->pid == last.dictatedInto) ? last.text : QString();
}

void TextInjector::noteInserted(const TextPlace &place, const QString &text)
{
    KeyFocus::shared().unsentText().note(place.window, Platform::current().clock->now());
    if (!text.isEmpty() && !place.isSecret())
        m_lastInWindow[place.window] = {text, place.app->pid, place.isTerminal()};
    else
        m_lastInWindow.remove(place.window);
}

/// Whether the key changes the text at the caret, and is no order to the program.
static bool writes(const KeyEvent &event)
{
    return !(event.flags & (Modifier::control | Modifier::option | Modifier::command))
        && (Key::isCharacter(event.keyCode) || event.keyCode == spaceKey || event.keyCode == Key::backspace);
}

/// What the key writes on most keyboards, as far as it matters for the text behind it: an "x" for each letter and
/// digit, and a bracket for what may be a question mark, a quotation mark or a slash.
static QChar signOf(const KeyEvent &event)
{
    if (event.keyCode == spaceKey)
        return u' ';
    const QString name = HotkeyBinding::keyCodeSymbol(event.keyCode);
    const QChar sign = name.size() == 1 ? name.front() : QChar();
    if (sign.isLetter())
        return u'x';
    if (event.flags & Modifier::shift)
        return u'(';
    return sign.isDigit() ? u'x' : sign == u',' || sign == u'.' ? sign : u'(';
}

/// Where nothing tells what stands in a field, the next text follows the last one and what the user has written behind
/// it, until the caret is moved.
void TextInjector::watchInput()
{
    if (m_inputWatch)
        return;
    m_inputWatch = std::make_unique<QObject>();
    const Keys *keys = Platform::current().keys.get();
    QObject::connect(keys, &Keys::keyEvent, m_inputWatch.get(), [this](const KeyEvent &event) {
        if (event.kind != KeyEvent::Kind::KeyDown || event.isSwallowed // as an Escape that cancels a dictation
            || event.keyCode == m_typeKey)
            return;
        ++*m_touches;
        const WindowId window = Platform::current().windows->active();
        if (!writes(event))
            m_lastInWindow.remove(window);
        else if (event.keyCode == Key::backspace)
            m_lastInWindow[window].text.chop(1);
        else
            m_lastInWindow[window].text += signOf(event);
    });
    QObject::connect(keys, &Keys::leftButtonPressed, m_inputWatch.get(), [this] {
        ++*m_touches;
        m_lastInWindow.removeIf([](const auto &each) { return !each->isInTerminal; });
    });
}
