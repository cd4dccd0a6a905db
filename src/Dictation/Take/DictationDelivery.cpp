#include "Dictation/Take/DictationDelivery.h"

#include "Desktop/AccessibilityGate.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Input/SelectionService.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Voice/Persona/VessaPersonality.h"

#include <QLocale>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Method = std::optional<TextInjector::InsertMethod>;
using DictationDelivery::Finished;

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

static void showLiveOverlay(DictationController &dictation)
{
    if (dictation.settings().showLiveOverlay())
        dictation.showOverlay();
}

/// The overlay puts a preview before the status, and would show the text as if all had gone well.
static void reportOnlyCopied(DictationController &dictation, const QString &status)
{
    dictation.setLivePreview({});
    dictation.setStatusText(status);
}

static QCoro::Task<Method> insertText(TextInjector &injector, const QString &text, const std::stop_token &stop)
{
    return injector.insertAfterDelay(text, 500ms, [&injector, stop, target = injector.targetApp()] {
        if (stop.stop_requested() || !target || !isRunning(target) || ScreenLock::shared().isOn())
            return false;
        const TextInjector::Target current = injector.targetApp();
        return current && current->pid == target->pid;
    });
}

static void applyPreparedInAppFinish(DictationController &dictation, const QString &text, DictationInAppFinish route)
{
    const auto report = [&dictation](const QString &status, QLatin1StringView method) {
        dictation.setStatusText(status);
        dictation.setErrorMessage({});
        dictation.hideOverlay();
        log(QString("[Dictation] paste method="_L1 + method));
        dictation.keepOverlayBrieflyThenHide(1200ms);
    };
    switch (route) {
    case DictationInAppFinish::TutorialField:
        dictation.wizard().setTutorialDraft(
            PressToTypeLocalInsertPolicy::merge(dictation.wizard().tutorialDraft(), text));
        dictation.wizard().evaluateTypePasteDrillCompletion();
        return report(u"Typed into the wizard test field ✓"_s, "tutorialField target=wizard-drill (finish)"_L1);
    case DictationInAppFinish::CopyOnly:
        dictation.setStatusText(u"Copied"_s);
        showLiveOverlay(dictation);
        return dictation.keepOverlayBrieflyThenHide(2500ms);
    case DictationInAppFinish::HudDraft:
        dictation.hud().appendDictatedText(text);
        return report(u"Inserted into Floating %1 ✓"_s.arg(VessaPersonality::currentName()),
                      "hudDraft target=Floating Vessa"_L1);
    case DictationInAppFinish::IslandChat:
        return report(dictation.hooks().onIslandChatDictation(text)
                          ? u"Sent to %1 ✓"_s.arg(VessaPersonality::currentName())
                          : u"Kept in the message field — %1 is busy"_s.arg(VessaPersonality::currentName()),
                      "islandChat target=Brillhaven LLM"_L1);
    case DictationInAppFinish::OwnField:
        KeyFocus::shared().insert(text);
        return report(u"Inserted ✓"_s, "ownField target=Brillhaven"_L1);
    case DictationInAppFinish::Blocked:
    case DictationInAppFinish::OtherApp: return;
    }
}

static QString pasteKeys(const TextInjector &injector)
{
    return injector.isTerminalTarget() ? u"Ctrl+Shift+V"_s : u"Ctrl+V"_s;
}

static void reportFailedInsertion(DictationController &dictation, const QString &targetName)
{
    reportOnlyCopied(dictation, u"Copied — press %1 in "_s.arg(pasteKeys(dictation.injector())) + targetName);
    if (const auto detail = dictation.injector().lastErrorDetail()) {
        dictation.setErrorMessage(detail);
    }
    dictation.keepOverlayBrieflyThenHide(1500ms);
}

static QCoro::Task<> finishInOtherApp(DictationController *dictation, Finished finished, std::stop_token stop)
{
    const TextInjector::Target &target = finished.destination.targetApp;
    if (!target || !isRunning(target)) {
        reportOnlyCopied(*dictation, u"Target closed - copied only"_s);
        dictation->keepOverlayBrieflyThenHide(1s);
        co_return;
    }
    TextInjector &injector = dictation->injector();
    injector.preferTarget(*target);
    const bool intoTerminal = injector.isTerminalTarget();
    const QString targetName = nameOf(injector.targetApp(), u"app"_s);
    dictation->setStatusText(intoTerminal ? u"Pasting…"_s : u"Inserting…"_s);
    showLiveOverlay(*dictation);

    Method method;
    if (finished.mode == DictationMode::Rewrite) {
        using enum TextInjector::InsertMethod;
        const Written written = co_await SelectionService::replaceSelectedText(finished.text, target->pid);
        if (written != Written::No)
            method = written == Written::Yes ? Accessibility : ClipboardOnly;
    }
    if (!method && !stop.stop_requested())
        method = co_await insertText(injector, finished.text, stop);
    if (stop.stop_requested())
        co_return;

    showLiveOverlay(*dictation);
    logInsertion(u"paste", method, targetName);
    if (!isInserted(method))
        co_return reportFailedInsertion(*dictation, targetName);
    dictation->setLivePreview(finished.text);
    dictation->setStatusText((intoTerminal ? u"Pasted into %1 ✓"_s : u"Inserted into %1 ✓"_s).arg(targetName));
    dictation->setErrorMessage({});
    dictation->keepOverlayBrieflyThenHide(1600ms);
}

QCoro::Task<> DictationDelivery::finishWithText(DictationController *dictation, Finished finished, std::stop_token stop)
{
    const auto journey = PerfJourney::begin(PerfJourney::ID::TranscriptInsert, PerfJourney::OpenPolicy::Restart);
    const auto endJourney = qScopeGuard([journey] { PerfJourney::end(PerfJourney::ID::TranscriptInsert, journey); });

    const DictationWizard &wizard = dictation->wizard();
    const auto localInsert = PressToTypeLocalInsertPolicy::completionDestination(
        finished.destination.localInsert, {wizard.isWizardTutorialOpen(), wizard.isWizardTypePasteDrillActive()});
    DictationInAppFinish route = DictationFinishRouting::inAppRoute(localInsert, finished.wantPaste);
    const QObject *field = KeyFocus::shared().field();
    if (route == DictationInAppFinish::OwnField && (!field || field != finished.destination.ownField))
        route = DictationInAppFinish::CopyOnly; // the user has left it
    if (route == DictationInAppFinish::Blocked) {
        dictation->setStatusText(u"Type paused outside the wizard test field"_s);
        dictation->hideOverlay();
        co_return;
    }

    TextInjector::copyToClipboard(finished.text);
    dictation->setLivePreview(finished.text);
    dictation->setLastTranscript(finished.text);
    if (route == DictationInAppFinish::OtherApp)
        co_await finishInOtherApp(dictation, finished, stop);
    else
        applyPreparedInAppFinish(*dictation, finished.text, route);
}

QCoro::Task<> DictationDelivery::testPaste(DictationController *dictation, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    const QString withSeconds = QLocale().timeFormat(QLocale::LongFormat).remove(u't').trimmed();
    const QString text =
        u"Brillhaven Press-to-Type paste OK — "_s + QLocale().toString(clock.now().toLocalTime().time(), withSeconds);
    TextInjector &injector = dictation->injector();
    co_await injector.rememberTargetApp();
    if (stop.stop_requested())
        co_return;
    const QString name = nameOf(injector.targetApp(), u"front app"_s);
    dictation->setStatusText(u"Testing paste into %1…"_s.arg(name));
    TextInjector::copyToClipboard(text);

    co_await clock.sleep(120ms, stop);
    if (stop.stop_requested())
        co_return;
    const Method method = co_await insertText(injector, text, stop);
    if (stop.stop_requested())
        co_return;
    if (method && isInserted(method)) {
        dictation->setStatusText(u"Test paste → %1 ✓"_s.arg(name));
        dictation->setErrorMessage({});
        dictation->setLastTranscript(text);
    } else {
        dictation->setStatusText(u"Test failed — text on clipboard; press %1 in "_s.arg(pasteKeys(injector)) + name);
        dictation->setErrorMessage(injector.lastErrorDetail().value_or(u"Paste blocked"_s));
    }
    logInsertion(u"testPaste", method, name);
}
