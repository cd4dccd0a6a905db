/*
 * Times one order given to a running editor, from the request to its result. The setup builds a
 * temporary home with 29 generated sessions, starts a copy of the ChatEditor program in a project
 * of its own, adds a thirtieth session for that project and scans them all before the timing
 * starts. The timed turns then share that one editor and application state.
 */
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Sessions/SessionsState.h"
#include "Dictation/Input/FocusedField.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Platform.h"

#include "BackgroundWork.h"
#include "Home/GeneratedHome.h"
#include "TestAgents.h"

#include <QDir>
#include <QProcess>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// From the tool call to its answer, with the clipboard restored: should stay under 500 ms. Of thirty sessions, one is
/// in a small editor that is taken for Cursor.
static void orderHandedToAnEditor(benchmark::State &state)
{
    if (!qEnvironmentVariableIsSet("SHIELDED"))
        return state.SkipWithError("needs the desktop of scripts/shielded");
    const QTemporaryDir place;
    const auto platform = Platform::ofThisSystem();
    platform->folders = {.home = place.path(), .data = place.path(), .temporary = place.path()};
    platform->pasteboard->setText(u"copied before"_s);
    platform->accessibility->switchOn();

    GeneratedHome home(place.path());
    home.fill({.sessions = 29});
    const QString project = home.addProject(u"lighthouse"_s), program = place.filePath(u"share/cursor/cursor"_s);
    QDir().mkpath(place.filePath(u"share/cursor"_s));
    // The folder made above has to exist, as the copy doesn't create it. QFile::copy takes the
    // permissions along, so the result can be started like the original.
    QFile::copy(QCoreApplication::applicationDirPath() + "/ChatEditor"_L1, program);
    QProcess editor;
    editor.setWorkingDirectory(project);
    editor.start(program, {});
    // Runs on each way out from here on, the early return included, and before `editor` is
    // destroyed, since locals go in reverse order.
    const QScopeGuard endEditor([&editor] {
        editor.kill();
        editor.waitForFinished();
    });
    // No event loop runs during the setup, so each check handles the waiting events itself before
    // it looks for an editable field.
    const auto hasKeys = [&editor] {
        QCoreApplication::processEvents();
        const auto field = FocusedField::of(int(editor.processId()));
        return field && field->details.isEditable;
    };
    if (!holdsWithin(10s, hasKeys))
        return state.SkipWithError("the editor did not start");
    home.add({.tool = MadeUpSession::Tool::Cursor,
              .id = u"chat"_s,
              .folder = project,
              .lastActive = platform->clock->now()});

    AppState app;
    QCoro::waitFor(app.sessions()->refreshSessionsAndWait(Force::Yes));
    // Numbers the orders "fix test 1" to "fix test 10", so that no two turns send the same text.
    int turn = 0;
    for (auto _ : state) {
        const OrderResult answer =
            QCoro::waitFor(give(app.delegation(), u"the Cursor in lighthouse"_s, u"fix test %1"_s.arg(++turn)));
        if (answer.action.status != MacActionResult::Status::Ok)
            state.SkipWithError(qPrintable(answer.action.toolLine()));
    }
    finishBackgroundWork(*app.sessions());
}
BENCHMARK(orderHandedToAnEditor)->Unit(benchmark::kMillisecond)->Iterations(10);
