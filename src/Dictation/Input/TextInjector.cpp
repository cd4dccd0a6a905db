#include "Dictation/Input/TextInjector.h"

#include "Desktop/AccessibilityGate.h"
#include "Dictation/Input/FocusedField.h"
#include "Dictation/Input/InsertTargetPolicy.h"
#include "Dictation/Text/DictationAppProfile.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using InsertMethod = TextInjector::InsertMethod;

struct TextInjector::Insertion
{
    QString text;
    std::optional<int> pid = {};
    QString bundleID = {};
    bool isTerminal = false;
    bool prefersClip = false;
    std::function<bool()> mayGoOn = {}; ///< false also once the injector is gone
};

namespace {

constexpr ModifierFlags spoilingModifiers = Modifier::shift | Modifier::control | Modifier::option | Modifier::command;
constexpr int activationChecks = 30;

struct TypeLog
{
    TraceFile file{u"/tmp/brillhaven-type.log"_s, TraceFile::Keeps::Recent};
};

struct CaretProbe
{
    std::optional<FocusedField> field;
    std::optional<QString> previous; ///< empty at the start of a text and in a password; none if unreadable
};

void logType(const QString &line)
{
    Platform &platform = Platform::current();
    platform.shared<TypeLog>().file.append(platform.clock->now().toString(Qt::ISODate) + u' ' + line);
    log(QString("[TypePaste] "_L1 + line));
}

CaretProbe caretProbe(std::optional<int> pid, bool isTerminal)
{
    const auto field = FocusedField::of(pid);
    if (field && field->details.isSecure)
        return {field, QString()};
    const auto text = field ? field->text() : std::nullopt;
    if (!text || (text->value.isEmpty() && isTerminal))
        return {field, std::nullopt};
    const qsizetype caret = text->selection ? text->selection->location : text->value.size();
    return {field, SentenceSpacing::characterBefore(text->value, caret)};
}

QCoro::Task<> waitForClearModifiers(Clock::Duration maxWait)
{
    const Platform &platform = Platform::current();
    const Clock::Duration end = platform.clock->elapsed() + maxWait;
    while ((platform.keys->modifiers() & spoilingModifiers) && platform.clock->elapsed() < end)
        co_await platform.clock->sleep(20ms);
}

/// The target's window that has the keys; none if the desktop does not give them to it.
QCoro::Task<WindowId> forceActivateTarget(std::optional<int> pid)
{
    const Platform &platform = Platform::current();
    for (int check = 0; check < activationChecks; ++check) {
        const auto window = co_await Background::ResultOf([pid] { return FocusedField::activeWindow(pid); });
        if (window && !platform.applications->isActive())
            co_return window->id;
        if (!pid || (check == 0 && !platform.applications->activate(*pid)))
            break;
        co_await platform.clock->sleep(10ms);
    }
    co_return WindowId();
}

} // namespace

void TextInjector::copyToClipboard(const QString &text)
{
    Platform::current().pasteboard->setText(text);
}

QCoro::Task<std::optional<InsertMethod>> TextInjector::insertAfterDelay(QString text, Clock::Duration delay,
                                                                        std::function<bool()> shouldInsert,
                                                                        std::function<void()> prepareFocus)
{
    if (text.isEmpty() || !shouldInsert())
        co_return std::nullopt;
    m_lastErrorDetail.reset();
    m_lastMethod.reset();
    copyToClipboard(text);
    if (prepareFocus)
        prepareFocus();

    const std::stop_token stop = m_life.token();
    co_await ensurePasteTarget();
    if (stop.stop_requested())
        co_return std::nullopt;
    Insertion insertion{.text = text,
                        .mayGoOn = [stop, shouldInsert] { return !stop.stop_requested() && shouldInsert(); }};
    if (m_targetApp) {
        insertion.pid = m_targetApp->pid;
        insertion.bundleID = m_targetApp->bundleIdentifier;
        insertion.isTerminal = isTerminalTarget();
        insertion.prefersClip = InsertTargetPolicy::prefersClipboardPaste(insertion.bundleID, m_targetApp->name);
    }

    co_await waitForClearModifiers(delay);
    if (!insertion.mayGoOn())
        co_return std::nullopt;
    co_await forceActivateTarget(insertion.pid);
    const Clock::Duration settling = insertion.isTerminal ? 30ms : 20ms;
    co_await Platform::current().clock->sleep(insertion.prefersClip ? 200ms : settling);
    if (!insertion.mayGoOn())
        co_return std::nullopt;

    const auto method = co_await insertNow(insertion);
    if (!stop.stop_requested())
        m_lastMethod = method;
    co_return method;
}

QCoro::Task<std::optional<InsertMethod>> TextInjector::insertNow(Insertion insertion)
{
    const std::stop_token stop = m_life.token();
    const auto [field, previous] = co_await Background::ResultOf(
        [pid = insertion.pid, isTerminal = insertion.isTerminal] { return caretProbe(pid, isTerminal); });
    if (!insertion.mayGoOn())
        co_return std::nullopt;
    const QString ready = textReadyForCaret(insertion, previous);
    copyToClipboard(ready);

    const bool isTrusted = AccessibilityGate::isTrusted();
    if (insertion.prefersClip && !isTrusted) {
        m_lastErrorDetail = u"Accessibility not granted — required to paste into browsers"_s;
        co_return InsertMethod::ClipboardOnly;
    }
    const bool isTerminal = insertion.isTerminal && !insertion.prefersClip;
    if (field && !insertion.prefersClip && !isTerminal) {
        const Written written =
            co_await Background::ResultOf([field, ready] { return field->setTextOnElement(ready); });
        if (written != Written::No)
            co_return written == Written::Yes ? InsertMethod::Accessibility : InsertMethod::ClipboardOnly;
    }

    // Keys go to whichever window has them, so that is read back.
    const WindowId window = co_await forceActivateTarget(insertion.pid);
    if (!insertion.mayGoOn())
        co_return std::nullopt;
    const auto into = insertion.isTerminal || (field && field->details.isTerminal) ? FocusedField::Into::Terminal
                                                                                   : FocusedField::Into::Field;
    const bool isPasted = co_await Background::ResultOf(
        [ready, window, into] { return window && FocusedField::paste(ready, window, into); });
    if (!isPasted) {
        if (!stop.stop_requested()) {
            m_lastInsertedText.clear();
            if (isTrusted && !isTerminal && insertion.pid)
                m_lastErrorDetail = "Paste failed: "_L1
                    + (window ? "the application did not take the text"_L1
                              : "the application did not come to the front"_L1);
        }
        co_return InsertMethod::ClipboardOnly;
    }
    if (isTerminal) {
        logType(u"paste terminal via PID ⌘V pid=%1 chars=%2"_s.arg(*insertion.pid).arg(Text::count(ready)));
        co_return InsertMethod::TerminalPaste;
    }
    if (isTrusted && insertion.pid) {
        logType(u"paste gui via System Events"_s);
        co_return InsertMethod::AppleScriptPaste;
    }
    logType("paste gui via CGEvent ax="_L1 + (isTrusted ? "true"_L1 : "false"_L1));
    co_return InsertMethod::ClipboardPaste;
}

QString TextInjector::textReadyForCaret(const Insertion &insertion, const std::optional<QString> &previous)
{
    const QString last = insertion.pid == m_lastInsertedPID ? m_lastInsertedText : QString();
    // An agent in a terminal draws its own caret, so what stands before the terminal's tells nothing.
    const bool followsLast = !last.isEmpty() && (!previous || insertion.isTerminal || *previous == Text::last(last, 1));
    const DictationAppProfile::Kind kind = DictationAppProfile::profile(insertion.bundleID).kind;
    const bool isLiteral = kind == DictationAppProfile::Kind::Shell || kind == DictationAppProfile::Kind::Code;
    if (followsLast && SentenceSpacing::needsSpaceBetween(last, insertion.text))
        m_lastInsertedText = u' ' + insertion.text;
    else if (followsLast || isLiteral)
        m_lastInsertedText = insertion.text;
    else
        m_lastInsertedText = SentenceSpacing::applyingLeadingSpace(previous.value_or(QString()), insertion.text);
    m_lastInsertedPID = insertion.pid;
    watchKeys();
    return m_lastInsertedText;
}

/// After these keys the next dictation follows no text.
void TextInjector::watchKeys()
{
    if (m_keyWatch)
        return;
    m_keyWatch = std::make_unique<QObject>();
    QObject::connect(Platform::current().keys.get(), &Keys::keyEvent, m_keyWatch.get(), [this](const KeyEvent &event) {
        constexpr KeyCode returnKey = 36, tab = 48, space = 49, keypadEnter = 76;
        const bool endsText = event.keyCode == returnKey || event.keyCode == tab || event.keyCode == space
            || event.keyCode == keypadEnter;
        if (event.kind == KeyEvent::Kind::KeyDown && endsText)
            m_lastInsertedText.clear();
    });
}
