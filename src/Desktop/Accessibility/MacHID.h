#pragma once

#include <QCoroTask>
#include <QPointF>
#include <QString>

#include <stop_token>

/// Clicks and keys as if the user had made them: they reach whatever is under the point or has the focus.
namespace MacHID {

struct Result
{
    bool ok = false;
    QString outcome;
};

void resignBrillhavenFocus();

/// Moves the pointer as a hand does, so that the window notices even if the pointer was there already. False, and not
/// moved, if the window at that place belongs to another program than `pid`.
[[nodiscard]] bool pointAt(QPointF at, int pid);
/// `at` is in pixels from the desktop's top left. One to three clicks, and none where another program than `pid` would
/// get them.
[[nodiscard]] QCoro::Task<bool> click(QPointF at, int pid, int count = 1, std::stop_token stop = {});
enum class Select {
    All, ///< so that the text replaces all that the focused field holds
    Nothing ///< for a sheet's cell: it is replaced by typing, and "select all" means all cells
};
/// Ends when another window gets the keyboard, or when the user clicks or types. Into a window `behind` his own, it types
/// on meanwhile.
[[nodiscard]] QCoro::Task<Result> typeText(QString text, std::stop_token stop = {}, Select before = Select::All,
                                           std::optional<quint32> behind = {});

} // namespace MacHID
