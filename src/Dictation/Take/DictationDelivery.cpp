#include "Dictation/Take/DictationDelivery.h"

#include "Desktop/AccessibilityGate.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Take/TakeStrip.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Voice/Persona/VessaPersonality.h"

#include <QLocale>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Method = std::optional<TextInjector::InsertMethod>;
using DictationDelivery::Finished;
using Source = DictatedText::Prepared::Source;

static bool isRunning(const TextInjector::Target &app)
{
    return app && Platform::current().processes->isAlive(app->pid);
}

static QString nameOf(const TextInjector::Target &app, const QString &otherwise)
{
    return app && !app->name.isEmpty() ? app->name : otherwise;
}

static bool isInserted(Method method)
{
    return method && method != TextInjector::InsertMethod::ClipboardOnly;
}

static void logInsertion(QStringView what, Method method, const QString &targetName)
{
    log(u"[Dictation] %1 method=%2 target=%3 ax=%4"_s.arg(what, method ? Cases::rawValue(*method) : u"nil"_s,
                                                          targetName,
                                                          AccessibilityGate::isTrusted() ? "true"_L1 : "false"_L1));
}

static QCoro::Task<Method> insertText(DictationController *dictation, Finished finished, std::stop_token stop)
{
    const TextInjector::Insertion insertion{
        .text = finished.text,
        .place = finished.destination.place,
        .shouldInsert =
            [stop, target = finished.destination.place.app] {
                return !stop.stop_requested() && isRunning(target) && !ScreenLock::shared().isOn();
            },
        .isKeyHeld = [dictation, stop] { return !stop.stop_requested() && dictation->heldTake(); },
        .isSpeech = finished.source == Source::Speech,
        .mustFindSelection = finished.source == Source::Rewrite};
    return dictation->injector().insertAfterDelay(insertion, 500ms);
}

static void logInAppFinish(QLatin1StringView method)
{
    log(QString("[Dictation] paste method="_L1 + method));
}

/// A text for a password's field is not left on the clipboard.
static void reportUntypedSecret(TakeStrip &strip)
{
    strip.fail({.status = u"Not typed: this is a password's field"_s, .line = u"Not typed"_s});
}

static void applyPreparedInAppFinish(DictationController &dictation, TakeStrip &strip, const Finished &finished,
                                     DictationInAppFinish route)
{
    const QString &text = finished.text;
    switch (route) {
    case DictationInAppFinish::TutorialField:
        dictation.wizard().setTutorialDraft(
            PressToTypeLocalInsertPolicy::merge(dictation.wizard().tutorialDraft(), text));
        dictation.wizard().evaluateTypePasteDrillCompletion();
        logInAppFinish("tutorialField target=wizard-drill (finish)"_L1);
        return strip.endUnseen(u"Typed into the wizard test field ✓"_s);
    case DictationInAppFinish::CopyOnly:
        if (finished.destination.isSecret())
            return reportUntypedSecret(strip);
        dictation.injector().leaveOnClipboard(text);
        strip.show();
        return strip.end(u"Copied"_s, 2500ms);
    case DictationInAppFinish::HudDraft:
        if (!finished.destination.ownField.insert(text))
            dictation.hud().appendDictatedText(text);
        logInAppFinish("hudDraft target=Floating Vessa"_L1);
        return strip.endUnseen(u"Inserted into Floating %1 ✓"_s.arg(VessaPersonality::currentName()));
    case DictationInAppFinish::IslandChat: {
        const bool isWritten = finished.destination.ownField.insert(text);
        const bool isSent = dictation.hooks().onIslandChatDictation(isWritten ? QString() : text);
        logInAppFinish("islandChat target=Brillhaven LLM"_L1);
        return strip.endUnseen((isSent ? u"Sent to %1 ✓"_s : u"Kept in the message field — %1 is busy"_s)
                                   .arg(VessaPersonality::currentName()));
    }
    case DictationInAppFinish::OwnField:
        if (!finished.destination.ownField.insert(text)) // its page was closed
            return applyPreparedInAppFinish(dictation, strip, finished, DictationInAppFinish::CopyOnly);
        logInAppFinish("ownField target=Brillhaven"_L1);
        return strip.endUnseen(u"Inserted ✓"_s);
    case DictationInAppFinish::Blocked:
    case DictationInAppFinish::OtherApp: return;
    }
}

static QString pasteKeys(const TextPlace &place)
{
    return place.isTerminal() ? u"Ctrl+Shift+V"_s : u"Ctrl+V"_s;
}

static QCoro::Task<> finishInOtherApp(DictationController *dictation, TakeStrip *strip, Finished finished,
                                      std::stop_token stop)
{
    const TextPlace &place = finished.destination.place;
    const bool isSecret = finished.destination.isSecret();
    if (!isRunning(place.app)) {
        if (isSecret)
            co_return reportUntypedSecret(*strip);
        dictation->injector().leaveOnClipboard(finished.text);
        co_return strip->fail({.status = u"Target closed - copied only"_s, .linger = 1s});
    }
    const bool intoTerminal = place.isTerminal();
    const QString targetName = nameOf(place.app, u"app"_s);
    strip->say(intoTerminal ? u"Pasting…"_s : u"Inserting…"_s);
    strip->show();
    const Method method = co_await insertText(dictation, finished, stop);
    if (stop.stop_requested())
        co_return;

    strip->show();
    logInsertion(u"paste", method, targetName);
    if (isInserted(method)) {
        strip->preview(finished.text);
        co_return strip->end((intoTerminal ? u"Pasted into %1 ✓"_s : u"Inserted into %1 ✓"_s).arg(targetName), 1600ms);
    }
    if (isSecret)
        co_return reportUntypedSecret(*strip);
    if (!method) // called off before anything could leave it there
        dictation->injector().leaveOnClipboard(finished.text);
    strip->fail({.status = u"Copied — press %1 in "_s.arg(pasteKeys(place)) + targetName,
                 .detail = dictation->injector().lastErrorDetail(),
                 .linger = 1500ms});
}

QCoro::Task<> DictationDelivery::finishWithText(DictationController *dictation, TakeStrip *strip, Finished finished,
                                                std::stop_token stop)
{
    const auto journey = PerfJourney::begin(PerfJourney::ID::TranscriptInsert, PerfJourney::OpenPolicy::Restart);
    const auto endJourney = qScopeGuard([journey] { PerfJourney::end(PerfJourney::ID::TranscriptInsert, journey); });

    const DictationWizard &wizard = dictation->wizard();
    const auto localInsert = PressToTypeLocalInsertPolicy::completionDestination(
        finished.destination.localInsert, {wizard.isWizardTutorialOpen(), wizard.isWizardTypePasteDrillActive()});
    DictationInAppFinish route = DictationFinishRouting::inAppRoute(localInsert, finished.wantPaste);
    const bool isOwnDraft = route == DictationInAppFinish::HudDraft || route == DictationInAppFinish::IslandChat;
    if (isOwnDraft && (finished.source == Source::Rewrite || finished.isChatGoingOn) && finished.destination.ownField)
        route = DictationInAppFinish::OwnField;
    if (route == DictationInAppFinish::Blocked) {
        strip->endUnseen(u"Type paused outside the wizard test field"_s);
        co_return;
    }
    strip->preview(finished.text);
    if (route == DictationInAppFinish::OtherApp)
        co_return co_await finishInOtherApp(dictation, strip, finished, stop);
    if ((isOwnDraft || route == DictationInAppFinish::OwnField) && finished.source == Source::Speech) {
        const auto [before, replaced, after] = finished.destination.ownField.sides();
        finished.text = SentenceSpacing::withinSentence(before, finished.text, replaced, after);
    }
    applyPreparedInAppFinish(*dictation, *strip, finished, route);
}

QCoro::Task<> DictationDelivery::testPaste(DictationController *dictation, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    const QString withSeconds = QLocale().timeFormat(QLocale::LongFormat).remove(u't').trimmed();
    const QString text =
        u"Brillhaven Press-to-Type paste OK — "_s + QLocale().toString(clock.now().toLocalTime().time(), withSeconds);
    TextInjector &injector = dictation->injector();
    const TextPlace place = co_await injector.rememberTargetApp();
    if (stop.stop_requested())
        co_return;
    const QString name = nameOf(place.app, u"front app"_s);
    dictation->setStatusText(u"Testing paste into %1…"_s.arg(name));

    co_await clock.sleep(120ms, stop);
    if (stop.stop_requested())
        co_return;
    injector.beginAfresh();
    const Finished finished{text, Source::Speech, WantPaste::Yes, {.place = place}};
    const Method method = co_await insertText(dictation, finished, stop);
    if (stop.stop_requested())
        co_return;
    if (isInserted(method)) {
        dictation->setStatusText(u"Test paste → %1 ✓"_s.arg(name));
        dictation->setErrorMessage({});
        dictation->setLastTranscript(text);
    } else {
        if (!method)
            injector.leaveOnClipboard(text);
        dictation->setStatusText(u"Test failed — text on clipboard; press %1 in "_s.arg(pasteKeys(place)) + name);
        dictation->setErrorMessage(injector.lastErrorDetail().value_or(u"Paste blocked"_s));
    }
    logInsertion(u"testPaste", method, name);
}
