/*
 * Shows whether the microphone and accessibility are available, and asks for them. Changes made
 * elsewhere are noticed through the accessibility switch and whenever the program becomes active
 * again. Answers that may come late go through `later`, which ties them to the present step, and
 * then to `recheck` or `showConditions`.
 */
#include "App/Settings/Setup/PermissionStepPage.h"

#include "App/AppState.h"
#include "App/Health/HealthState.h"
#include "Desktop/AccessibilitySwitch.h"
#include "Dictation/DictationController.h"
#include "Dictation/PermissionDoctor.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QPointer>

using namespace Qt::StringLiterals;

PermissionStepPage::PermissionStepPage(AppState &app) : SetupPage(app)
{
    connect(&AccessibilitySwitch::shared(), &AccessibilitySwitch::changed, this, &PermissionStepPage::showConditions);
    // Looks once at the start and again on each return to the program, for instance from the
    // system's settings.
    const auto look = [this] {
        AccessibilitySwitch::shared().refresh();
        Platform::current().microphone->lookForDevice(later(&PermissionStepPage::showConditions));
    };
    connect(Platform::current().applications.get(), &Applications::becameActive, this, look);
    look();
}

bool PermissionStepPage::hasMicrophone() const
{
    return Platform::current().permissions->isGranted(Permission::Microphone);
}

bool PermissionStepPage::lacksMicrophone() const
{
    return Platform::current().microphone->isKnownToBeAbsent();
}

bool PermissionStepPage::isAccessibilityOn() const
{
    return AccessibilitySwitch::shared().isOn();
}

bool PermissionStepPage::isCombined() const
{
    return m_onboarding.step() == OnboardingStep::Permissions;
}

void PermissionStepPage::grantMicrophone()
{
    // The step about both only asks: it neither opens the settings nor goes on by itself.
    if (isCombined())
        return PermissionDoctor::requestMicrophone();
    PermissionDoctor::requestMicrophone(later(&PermissionStepPage::recheck));
    // Read right after the request, without waiting for its callback, so the settings open if
    // nothing has been granted by then.
    if (!hasMicrophone())
        PermissionDoctor::openMicrophoneSettings();
}

void PermissionStepPage::grantAccessibility()
{
    AccessibilitySwitch::shared().switchOn();
}

void PermissionStepPage::refreshStatus()
{
    Platform::current().microphone->lookForDevice(later(&PermissionStepPage::recheck));
}

void PermissionStepPage::recheck()
{
    // The permissions are read anew first, since the coordinator then decides whether the step is
    // done.
    refreshConditions();
    if (!isCombined())
        m_onboarding.refreshPermissionStepIfReady();
}

void PermissionStepPage::refreshConditions()
{
    DictationController::shared().refreshPermissions();
    m_app.health()->refreshHealthStrip();
    showConditions();
}

void PermissionStepPage::showConditions()
{
    m_onboarding.setConditionsRevision(m_onboarding.conditionsRevision() + 1);
}

std::function<void()> PermissionStepPage::later(void (PermissionStepPage::*work)())
{
    // The step is noted when the callback is made, not when it runs, so an answer that was asked
    // for on one step does nothing on another.
    const auto run = [page = QPointer(this), work, step = m_onboarding.step()] {
        if (page && page->m_onboarding.step() == step)
            (page->*work)();
    };
    return [run] { QMetaObject::invokeMethod(QCoreApplication::instance(), run, Qt::QueuedConnection); };
}

#include "moc_PermissionStepPage.cpp"
