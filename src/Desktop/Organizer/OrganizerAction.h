#pragma once

#include "Desktop/MacActionLog.h"
#include "Platform/Background.h"

#include <QCoroTask>
#include <QElapsedTimer>

/// How the actions on notes and calendars run: off the main thread.
namespace OrganizerAction {

enum class Logged { No, Yes };

struct Outcome
{
    MacActionResult result;
    Logged logged = Logged::Yes;
};

inline QCoro::Task<MacActionResult> run(std::function<Outcome()> work)
{
    QElapsedTimer time;
    time.start();
    const Outcome outcome = co_await Background::ResultOf(std::move(work));
    if (outcome.logged == Logged::Yes)
        MacActionLog::emit(outcome.result, time.elapsed());
    co_return outcome.result;
}

} // namespace OrganizerAction
