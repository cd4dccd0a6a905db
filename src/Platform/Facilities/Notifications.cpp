#include "Platform/Facilities/Notifications.h"

void Notifications::post(const Notification &notification)
{
    if (!m_isPresented || m_isPresented(notification))
        show(notification);
}

#include "moc_Notifications.cpp"
