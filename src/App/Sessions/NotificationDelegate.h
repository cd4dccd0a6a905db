#pragma once

#include "Platform/Facilities/Clock.h"

#include <QObject>

class AppState;
struct Notification;

/// For as long as it lives, decides which of the program's notifications are shown and what a click on one does.
class NotificationDelegate : public QObject
{
public:
    explicit NotificationDelegate(AppState &app);
    ~NotificationDelegate() override;

private:
    bool willPresent(const Notification &notification) const;
    void didReceive(const Notification &notification);
    void showInIsland(const Notification &notification);
    void followReading();

    AppState &m_app;
    std::optional<Clock::Duration> m_readingSince; ///< while the open island shows the chat
};
