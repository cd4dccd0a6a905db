/*
 * Plays the part of terminals for code that types into them, fronts them or opens new ones. The
 * test sets states by process id and one common delivery result; requests that get through are
 * noted in lists. A hook runs after its entry has been added, so it can already see it and react
 * as the program in the terminal would.
 */
#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"

#include <QMap>

/// Terminals in which every process listens and has a window, unless the test says otherwise.
class FakeTerminals : public Terminals
{
public:
    // Comparable, so a test can check whole lists of sent lines at once.
    struct Line
    {
        int pid;
        QString text;
        TerminalKey end = TerminalKey::Return;
        bool operator==(const Line &) const = default;
    };
    struct NewWindow
    {
        QString folder, line;
        bool operator==(const NewWindow &) const = default;
    };

    QMap<int, Listening> states;
    // A process without an entry gives an invalid time.
    QMap<int, QDateTime> lastTyped, lastDrawn;
    QMap<int, WindowId> places;
    QMap<int, QString> paneTitles;
    TerminalFront front{.window = 1, .isInFront = true, .isTabShown = true, .host = QStringLiteral("xterm")};
    TerminalDelivery delivery{TerminalDelivery::Sent, TerminalDelivery::Road::Device};
    std::optional<TerminalNotOpened> openFailure;
    // The hooks start as functions that do nothing, because calling an empty one would throw.
    std::function<void(const Line &)> onSent = [](const Line &) {};
    std::function<void(const NewWindow &)> onOpened = [](const NewWindow &) {};

    std::function<void(int pid)> onPressed = [](int) {};

    QList<int> fronted;
    QList<std::pair<int, TerminalKey>> pressed; ///< alone
    QList<Line> sent; ///< only what arrived with its Return
    QList<NewWindow> opened;

    // Processes without an entry listen, so a test lists only the exceptions.
    Listening listening(TerminalProcess process) const override { return states.value(process.pid, Listening::Yes); }
    QDateTime untouchedSince(TerminalProcess process) const override { return lastTyped.value(process.pid); }
    QString paneTitle(TerminalProcess process) const override { return paneTitles.value(process.pid); }
    QDateTime drawnAt(TerminalProcess process) const override { return lastDrawn.value(process.pid); }

    TerminalPlace placeIn(const DesktopWindow &window, TerminalProcess process) const override
    {
        // A process without an entry has a default window id, so it is in the given window only if
        // that one's id is the default too.
        return places.value(process.pid) == window.id ? TerminalPlace::InWindow : TerminalPlace::Elsewhere;
    }

    QCoro::Task<TerminalFront> bringToFront(TerminalProcess process, Reach) override
    {
        const Listening state = listening(process);
        // These two states can't be fronted and give a default front; any other state still can,
        // even if it takes no input.
        if (state == Listening::Ended || state == Listening::NoTerminal)
            co_return TerminalFront();
        fronted << process.pid;
        // Only a process that already has a time gets a new one, so those the test gave none stay
        // without.
        if (lastTyped.contains(process.pid)) // many programs are told of it as of a key
            lastTyped[process.pid] = Platform::current().clock->now();
        co_return front;
    }

    QCoro::Task<TerminalDelivery> sendLine(TerminalProcess process, QString text, MayPressReturn mayPressReturn = {},
                                           std::stop_token = {}, TerminalKey end = TerminalKey::Return) override
    {
        // The reason names the state, and nothing is noted.
        if (listening(process) != Listening::Yes)
            co_return TerminalDelivery{.reason = Cases::label(listening(process))};
        // A set failure comes before the question about Return, so mayPressReturn isn't asked
        // then.
        if (delivery.outcome != TerminalDelivery::Sent)
            co_return delivery;
        // Without a callback Return is pressed unasked. A refusal keeps the line out of the sent
        // list, though the result still names the road.
        if (mayPressReturn && !co_await mayPressReturn())
            co_return TerminalDelivery{TerminalDelivery::NotSubmitted, delivery.road, QStringLiteral("Return was held back")};
        // Noted in its pasted form, so a test has to compare with asPaste() of its text where the
        // two differ.
        sent << Line{process.pid, asPaste(text), end};
        onSent(sent.constLast());
        co_return delivery;
    }

    QCoro::Task<TerminalDelivery> press(TerminalProcess process, TerminalKey key, std::stop_token = {}) override
    {
        if (listening(process) != Listening::Yes)
            co_return TerminalDelivery{.reason = Cases::label(listening(process))};
        // A key counts as pressed only if the set delivery succeeds; the caller gets that delivery
        // either way.
        if (delivery.outcome == TerminalDelivery::Sent) {
            pressed << std::pair(process.pid, key);
            onPressed(process.pid);
        }
        co_return delivery;
    }

    QCoro::Task<Opened> open(QString folder, QString line, std::stop_token) override
    {
        // A failed opening leaves no entry and doesn't run the hook.
        if (openFailure)
            co_return *openFailure;
        opened << NewWindow{folder, line};
        onOpened(opened.constLast());
        co_return front;
    }
};
