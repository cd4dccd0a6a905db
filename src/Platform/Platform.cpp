/*
 * Builds the set of facilities and keeps the objects that exist once in the process. The
 * constructor gives each facility but the clock a default object and registers the platform for
 * `current`. `sharedObject` finds or adds an entry by the address that stands for a type, and has
 * its object made once. The destructor ends these objects before the facilities, which are members
 * and go after its body.
 */
#include "Platform/Platform.h"

#include "Platform/Facilities/Accessibility.h"
#include "Platform/Facilities/Alerts.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Calendar.h"
#include "Platform/Facilities/HostLoad.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Mail.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Notes.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Facilities/Power.h"
#include "Platform/Facilities/ScreenCapture.h"
#include "Platform/Facilities/Sounds.h"
#include "Platform/Facilities/Speaker.h"
#include "Platform/Facilities/SystemSpeech.h"
#include "Platform/Facilities/SystemVoice.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Facilities/Tray.h"
#include "Platform/Facilities/Windows.h"

#include <QThreadPool>

#include <algorithm>

static Platform *currentPlatform = nullptr;

Platform::Platform(std::unique_ptr<Clock> clock)
    : clock(std::move(clock)),
      preferences(std::make_unique<Preferences>()),
      secrets(std::make_unique<Secrets>()),
      processes(std::make_unique<Processes>()),
      screens(std::make_unique<Screens>()),
      keys(std::make_unique<Keys>()),
      windows(std::make_unique<Windows>()),
      applications(std::make_unique<Applications>()),
      notifications(std::make_unique<Notifications>()),
      alerts(std::make_unique<Alerts>()),
      tray(std::make_unique<Tray>()),
      opener(std::make_unique<Opener>()),
      pasteboard(std::make_unique<Pasteboard>()),
      permissions(std::make_unique<Permissions>()),
      hostLoad(std::make_unique<HostLoad>()),
      power(std::make_unique<Power>()),
      accessibility(std::make_unique<Accessibility>()),
      terminals(std::make_unique<Terminals>()),
      microphone(std::make_unique<Microphone>()),
      sounds(std::make_unique<Sounds>()),
      systemSpeech(std::make_unique<SystemSpeech>()),
      systemVoice(std::make_unique<SystemVoice>()),
      speaker(std::make_unique<Speaker>()),
      screenCapture(std::make_unique<ScreenCapture>()),
      calendar(std::make_unique<Calendar>()),
      notes(std::make_unique<Notes>()),
      mail(std::make_unique<Mail>())
{
    Q_ASSERT(!currentPlatform);
    currentPlatform = this;
}

Platform::~Platform()
{
    QThreadPool::globalInstance()->waitForDone(); // what still runs there may ask for the platform
    std::unique_lock lock(m_guard);
    // The last entry is looked up anew in each round, because an object that ends may ask for one
    // that does not exist yet, and so add an entry.
    while (!m_shared.empty()) {
        const auto newest = std::prev(m_shared.end());
        // A destructor that calls `shared` takes the guard itself, and would wait forever if it
        // were still locked here.
        lock.unlock();
        newest->owner = nullptr; // the object's own thread may ask for it until that has ended
        lock.lock();
        m_shared.erase(newest);
    }
    // Cleared last, since the objects above may call `current` while they end. The facilities end
    // after this, so their destructors must not call it.
    currentPlatform = nullptr;
}

Platform &Platform::current()
{
    Q_ASSERT(currentPlatform);
    return *currentPlatform;
}

// The guard covers the list, and `call_once` the making: others who ask for the same type wait
// until the object is there. A constructor must therefore not ask for its own type, not even by
// way of another object.
void *Platform::sharedObject(const void *type, const std::function<std::shared_ptr<void>()> &make)
{
    std::unique_lock lock(m_guard);
    auto shared = std::ranges::find(m_shared, type, &Shared::type);
    if (shared == m_shared.end())
        shared = m_shared.emplace(m_shared.end(), type);
    // The entry stays valid without the lock, as a list never moves its elements when others come
    // or go.
    lock.unlock();

    std::call_once(shared->made, [&] { // no lock here: threads that ask for other objects need not wait
        shared->owner = make();
        shared->object = shared->owner.get();
        const std::scoped_lock relock(m_guard);
        // If A's constructor asks for B, the list is first A, B. B is finished first, then A moves
        // to the end: B, A. The destructor works from the back, so A still has B while it ends.
        m_shared.splice(m_shared.end(), m_shared, shared); // it may use objects that were made meanwhile: it ends first
    });
    return shared->object;
}
