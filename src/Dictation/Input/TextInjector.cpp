#include "Dictation/Input/TextInjector.h"

#include "Desktop/AccessibilityGate.h"
#include "Dictation/Input/FieldWriter.h"
#include "Dictation/Input/InsertTargetPolicy.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Safety/OutsideText.h"
#include "Settings/HotkeyBinding.h"

#include <QCoroFuture>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using InsertMethod = TextInjector::InsertMethod;
using Writing = FieldWriter::Result;

namespace {

constexpr auto letterTime = 8ms; // a virtual machine's keyboard takes no more
constexpr int longestWord = 30; // some languages have no spaces
constexpr ModifierFlags spoilingModifiers = Modifier::shift | Modifier::control | Modifier::option | Modifier::command;

struct TypeLog
{
    TraceFile file{u"/tmp/brillhaven-type.log"_s, TraceFile::Keeps::Recent};
};

void logType(const QString &line)
{
    Platform &platform = Platform::current();
    platform.shared<TypeLog>().file.append(platform.clock->now().toString(Qt::ISODate) + u' ' + line);
    log(QString("[TypePaste] "_L1 + line));
}

QCoro::Task<> waitForClearModifiers(Clock::Duration maxWait)
{
    const Platform &platform = Platform::current();
    const Clock::Duration end = platform.clock->elapsed() + maxWait;
    while ((platform.keys->modifiers() & spoilingModifiers) && platform.clock->elapsed() < end)
        co_await platform.clock->sleep(20ms);
}

bool hasLetters(const QString &text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.isLetter(); });
}

/// A terminal's program would take control characters for keys: Return runs the line, and Ctrl+C ends the program. Nobody
/// knows whether another machine shows one.
QString fitFor(const TextPlace &place, const QString &text)
{
    if (place.isNumber() && !hasLetters(text) && text.endsWith(u'.')) // recognizers end a number like a sentence
        return text.chopped(1);
    if (place.isTerminal() || place.takesOnlyLetters)
        return OutsideText::oneLine(text);
    QString clean = text;
    clean.removeIf([](QChar c) { return c.category() == QChar::Other_Control && c != u'\n' && c != u'\t'; });
    return clean;
}

} // namespace

/// One insertion, as it goes through its waits.
struct TextInjector::Work
{
    FieldWriter::Text text;
    std::function<bool()> mayGoOn; ///< false also once the injector is gone
    std::shared_ptr<TextAnchors> anchors;
};

struct TextInjector::Outcome
{
    std::optional<InsertMethod> method;
    QString text;
    bool isSeen = false;
    bool isCut = false;
};

static void copy(const QString &text, bool mayBeSecret)
{
    Pasteboard::Item item{{{u"text/plain"_s, text.toUtf8()}}};
    if (mayBeSecret)
        item.representations << Pasteboard::secretMark();
    Platform::current().pasteboard->write({item}, Pasteboard::Board::General);
}

void TextInjector::leaveOnClipboard(const QString &text, const TextPlace &meantFor)
{
    const bool needsSpace = SentenceSpacing::needsSpaceBetween(m_left.text, text);
    m_left.text += needsSpace ? QString(u' ' + text) : text;
    m_left.mayBeSecret |= meantFor.mayBeSecret();
    copy(m_left.text, m_left.mayBeSecret);
    m_isShown = QtFuture::makeReadyFuture(!meantFor.mayBeSecret());
}

QCoro::Task<std::optional<InsertMethod>> TextInjector::insertAfterDelay(Insertion insertion, Clock::Duration delay)
{
    const TextPlace place = insertion.place;
    const QString text = fitFor(place, insertion.text);
    if (text.isEmpty() || !insertion.shouldInsert())
        co_return std::nullopt;
    m_lastErrorDetail.reset();
    m_lastMethod.reset();
    m_isShown = QtFuture::makeReadyFuture(true);

    const std::stop_token stop = m_life.token();
    const Work work{{text, place, formerIn(place), insertion.mustFindSelection},
                    [stop, ask = insertion.shouldInsert] { return !stop.stop_requested() && ask(); },
                    m_anchors};
    const Outcome outcome = co_await insertNow(work, delay, insertion.isKeyHeld);
    if (stop.stop_requested())
        co_return outcome.method;
    m_lastMethod = outcome.method;
    if (outcome.method == InsertMethod::ClipboardOnly)
        m_former.remove(place.window);
    else if (outcome.method)
        noteInserted(work, outcome.text);
    if (outcome.isCut) {
        m_lastErrorDetail = u"Copied — the field did not take it all"_s;
        leaveOnClipboard(text, place);
    }
    const bool isBrowser =
        place.app && InsertTargetPolicy::prefersClipboardPaste(place.app->bundleIdentifier, place.app->name);
    if (outcome.method && !outcome.isSeen && !place.isSecret()) {
        if (outcome.method == InsertMethod::ClipboardOnly) {
            leaveOnClipboard(text, place);
        } else if (m_left.text.isEmpty() && isBrowser) { // a busy one may ask for it again
            copy(text, true);
            withdrawIfHidden(text, m_isShown);
        }
    }
    co_return outcome.method;
}

QCoro::Task<TextInjector::Outcome> TextInjector::insertNow(Work work, Clock::Duration delay,
                                                           std::function<bool()> isKeyHeld)
{
    const std::stop_token stop = m_life.token();
    const TextPlace &place = work.text.place;
    const bool isTrusted = AccessibilityGate::isTrusted();
    const bool prefersClip =
        place.app && InsertTargetPolicy::prefersClipboardPaste(place.app->bundleIdentifier, place.app->name);
    if (prefersClip && !isTrusted) {
        m_lastErrorDetail = u"Accessibility not granted — required to paste into browsers"_s;
        co_return Outcome{InsertMethod::ClipboardOnly, {}};
    }

    if (place.isNumber() && hasLetters(work.text.words)) {
        m_lastErrorDetail = u"Its field takes a number only"_s; // and many would lose theirs for words
        co_return Outcome{InsertMethod::ClipboardOnly, {}};
    }
    if (place.takesOnlyLetters)
        co_return co_await typeLetters(work, delay, isKeyHeld);
    const auto writer = std::make_shared<FieldWriter>(work.text, work.anchors);
    if (Platform::current().windows->active() == place.window)
        co_await KeyFocus::shared().pauseInTyping(stop);
    if (!work.mayGoOn())
        co_return Outcome{};
    FieldWriter::Outcome written = co_await Background::ResultOf([writer] { return writer->write(); });
    if (written.result == Writing::Written)
        co_return Outcome{InsertMethod::Accessibility, written.text, true, written.isCut};
    if (written.result != Writing::NeedsKeys)
        co_return Outcome{InsertMethod::ClipboardOnly, {}};

    do {
        co_await untilKeysAreFree(work, delay, isKeyHeld);
        if (!work.mayGoOn())
            co_return Outcome{};
        if (place.isCell() && *m_touches != place.touches && Platform::current().windows->active() == place.window) {
            m_lastErrorDetail = u"Its cell may be another one by now"_s;
            co_return Outcome{InsertMethod::ClipboardOnly, {}};
        }
        const auto isUndisturbed = [strokes = m_strokes, before = m_strokes->load()] { return *strokes == before; };
        if (!place.isReadable())
            co_await watchWhetherShown(place, work.text.words.size());
        written = co_await Background::ResultOf([writer, isUndisturbed] { return writer->paste(isUndisturbed); });
    } while (written.result == Writing::Disturbed && work.mayGoOn());
    if (written.result == Writing::NotTaken || written.result == Writing::NotThere) {
        if (!stop.stop_requested() && isTrusted && !place.isTerminal())
            m_lastErrorDetail = "Paste failed: "_L1
                + (written.result == Writing::NotTaken ? "the application did not take the text"_L1
                                                       : "its field is no longer there"_L1);
        co_return Outcome{InsertMethod::ClipboardOnly, {}};
    }

    const bool isSeen = written.result == Writing::Written;
    if (place.isTerminal()) {
        logType(u"paste terminal via PID ⌘V pid=%1"_s.arg(place.app->pid)); // not how long a password is
        co_return Outcome{InsertMethod::TerminalPaste, written.text, isSeen};
    }
    logType(isTrusted ? u"paste gui via System Events"_s : u"paste gui via CGEvent ax=false"_s);
    const InsertMethod method = isTrusted ? InsertMethod::AppleScriptPaste : InsertMethod::ClipboardPaste;
    co_return Outcome{method, written.text, isSeen, written.isCut};
}

static QString lettersWithoutKey(const QString &text, bool isPage)
{
    QStringList letters;
    for (const char32_t character : text.toUcs4()) {
        if (const QString letter = QString::fromUcs4(&character, 1); !letters.contains(letter))
            letters << letter;
    }
    letters.removeIf([isPage](const QString &letter) {
        const qsizetype keys = Platform::current().keys->ownKeysFor(letter.toUcs4().constFirst());
        return keys == 1 || (keys == 2 && !isPage);
    });
    return letters.join(u' ');
}

QCoro::Task<TextInjector::Outcome> TextInjector::typeLetters(Work work, Clock::Duration delay,
                                                             std::function<bool()> isKeyHeld)
{
    const Platform &platform = Platform::current();
    const auto &[words, place, previous, mustFindSelection] = work.text;
    const QString text = SentenceSpacing::needsSpaceBetween(previous, words) ? u' ' + words : words;
    const RunningApplication &app = *place.app;
    const bool isPage = InsertTargetPolicy::looksLikeBrowser(app.bundleIdentifier, app.name);
    const bool canBorrowKeys = InsertTargetPolicy::passesBorrowedKeysToPages(app.name);
    const QString lacking = lettersWithoutKey(text, isPage);
    std::optional<int> strokes;
    int clicks = 0, wordLength = 0;
    std::shared_ptr<void> wholeWord;
    for (const char32_t character : text.toUcs4()) {
        if (!work.mayGoOn())
            co_return Outcome{};
        if (QChar::isSpace(character) || wordLength == longestWord)
            wholeWord.reset(); // and he may begin to type
        const bool isPressing = !wholeWord && platform.keys->modifiers() & spoilingModifiers;
        if (strokes != m_strokes->load() || isPressing) {
            wholeWord.reset();
            co_await untilKeysAreFree(work, delay, isKeyHeld);
            if (!work.mayGoOn())
                co_return Outcome{};
            if (!strokes)
                clicks = m_clicks;
            strokes = m_strokes->load();
            co_await watchWhetherShown(place, words.size());
        }
        if (!wholeWord) {
            wholeWord = platform.keys->holdTyping();
            wordLength = 0;
        }
        ++wordLength;
        const bool isInPlace = platform.windows->active() == place.window && clicks == m_clicks;
        const auto postByOwnKeys = [&] { return !canBorrowKeys && platform.keys->postByOwnKeys(character); };
        if (!isInPlace || (!postByOwnKeys() && !platform.keys->postCharacter(character, {})))
            co_return Outcome{InsertMethod::ClipboardOnly, {}};
        co_await platform.clock->sleep(letterTime);
    }
    if (!lacking.isEmpty())
        m_lastErrorDetail = u"This keyboard has no "_s + lacking;
    co_return Outcome{InsertMethod::TypedText, text, true};
}

QCoro::Task<> TextInjector::watchWhetherShown(TextPlace place, qsizetype letters)
{
    const auto isLeftAlone = [touches = m_touches, before = m_touches->load(), window = place.window] {
        return *touches == before || Platform::current().windows->active() != window;
    };
    const DesktopWindow window{.id = place.window, .ownerPid = place.app->pid};
    m_isShown = co_await Background::ResultOf(
        [=] { return Platform::current().terminals->showsTyping(window, letters, isLeftAlone); });
}

/// From the clipboard, unless the user has copied something else.
QCoro::Task<> TextInjector::withdrawIfHidden(QString text, QFuture<bool> isShown)
{
    const std::stop_token stop = m_life.token();
    if (co_await isShown || stop.stop_requested())
        co_return;
    const auto isStillThere = [text = text.toUtf8()] {
        const auto items = Platform::current().pasteboard->items(Pasteboard::Board::General);
        for (const Pasteboard::Item &item : items.value_or(QList<Pasteboard::Item>())) {
            if (std::ranges::count(item.representations, text, &Pasteboard::Representation::data) > 0)
                return true;
        }
        return false;
    };
    if (co_await Background::ResultOf(isStillThere) && !stop.stop_requested())
        Platform::current().pasteboard->setText({});
}

/// The user types nowhere, and speaks no more.
QCoro::Task<> TextInjector::untilKeysAreFree(Work work, Clock::Duration delay, std::function<bool()> isKeyHeld)
{
    const std::stop_token stop = m_life.token();
    Clock &clock = *Platform::current().clock;
    co_await KeyFocus::shared().pauseInTyping(stop);
    while (work.mayGoOn() && isKeyHeld()) {
        while (work.mayGoOn() && isKeyHeld())
            co_await clock.sleep(50ms, stop);
        co_await clock.sleep(300ms, stop); // who lets go of it may type at once
        co_await KeyFocus::shared().pauseInTyping(stop);
    }
    if (work.mayGoOn())
        co_await waitForClearModifiers(delay);
}

QString TextInjector::formerIn(const TextPlace &place) const
{
    const Former former = m_former.value(place.window);
    return place.app && place.app->pid == former.pid ? former.text : QString();
}

void TextInjector::noteInserted(const Work &work, const QString &text)
{
    const TextPlace &place = work.text.place;
    KeyFocus::shared().unsentText().note(place.window, Platform::current().clock->now());
    if (place.window && !place.isSecret())
        m_former[place.window] = {text, place.isTerminal(), !place.isReadable() && !place.isCell(), place.app->pid};
    else
        m_former.remove(place.window);
}

/// Behind the last text, and not an order to the program.
static bool writes(const KeyEvent &event)
{
    constexpr KeyCode space = 49;
    return !(event.flags & (Modifier::control | Modifier::option | Modifier::command))
        && (Key::isCharacter(event.keyCode) || event.keyCode == space || event.keyCode == Key::backspace);
}

/// With a letter or digit, as most keyboards have them. Others may be a quotation mark or a slash.
static bool endsWord(const KeyEvent &event)
{
    const QString name = HotkeyBinding::keyCodeSymbol(event.keyCode);
    const QChar sign = name.size() == 1 ? name.front() : QChar();
    return sign.isLetter() || (sign.isDigit() && !(event.flags & Modifier::shift));
}

/// Once the user has moved the caret, the next text follows none. Where nothing tells what stands there, as in a terminal
/// or a program made with Java, it follows what he has written behind the last one.
void TextInjector::watchInput()
{
    if (m_inputWatch)
        return;
    m_inputWatch = std::make_unique<QObject>();
    const Keys *keys = Platform::current().keys.get();
    QObject::connect(keys, &Keys::keyEvent, m_inputWatch.get(), [this](const KeyEvent &event) {
        if (event.kind != KeyEvent::Kind::KeyDown || event.isSwallowed) // as an Escape that cancels a dictation
            return;
        ++*m_strokes;
        if (event.keyCode == m_typeKey)
            return;
        ++*m_touches;
        const auto former = m_former.find(Platform::current().windows->active());
        if (former == m_former.end())
            return;
        if (!former->followsKeys || !writes(event))
            m_former.erase(former);
        else if (event.keyCode == Key::backspace)
            former->text.chop(1);
        else
            former->text += endsWord(event) ? u'…' : u' ';
    });
    QObject::connect(keys, &Keys::leftButtonPressed, m_inputWatch.get(), [this] {
        ++*m_touches;
        ++m_clicks;
        m_former.removeIf([](const auto &each) { return !each->isInTerminal; });
    });
}
