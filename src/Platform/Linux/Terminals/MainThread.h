#pragma once

#include "Platform/Linux/Terminals/Patience.h"

#include <QCoreApplication>
#include <QCoroTask>

#include <atomic>
#include <functional>
#include <stop_token>

/// Lets a worker thread ask something on the main thread.
struct MainThread
{
    /// Stopped when the program ends: the main thread then waits for the worker, and answers nothing.
    std::stop_token end;

    /// False also without an answer in 5 s; a question that has not begun by then never does.
    bool ask(std::function<QCoro::Task<bool>()> question, const std::function<void()> &meanwhile = [] {}) const
    {
        enum Answer { None, Yes, No };
        const auto answer = std::make_shared<std::atomic<Answer>>(None);
        QMetaObject::invokeMethod(QCoreApplication::instance(), [answer, question = std::move(question)] {
            const auto put = [](auto question, auto answer) -> QCoro::Task<> {
                const bool isYes = co_await question();
                *answer = isYes ? Yes : No;
            };
            if (*answer == None)
                put(question, answer);
        });
        holdsWithin(std::chrono::seconds(5), [&] {
            meanwhile();
            return *answer != None || end.stop_requested();
        });
        return answer->exchange(No) == Yes;
    }
};
