#include "Desktop/Control/DesktopMediaHelpers.h"

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopMacTools.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using DesktopMediaHelpers::Transport;
using enum MacActionResult::Status;

Transport Transport::of(const QStringList &buttonTexts)
{
    Transport found{buttonTexts};
    for (const QString &text : buttonTexts) {
        const QString label = text.toLower();
        found.pauseVisible |= label == "pause"_L1 || label.startsWith("pause "_L1);
        found.playVisible |= label == "play"_L1;
        found.rowPlay |=
            label.startsWith("play "_L1) && !Text::containsAny(label, {u"playlist", u"play all", u"playing"});
    }
    return found;
}

QString Transport::playbackState() const
{
    return pauseVisible ? u"playing"_s : playVisible ? u"paused"_s : u"unknown"_s;
}

QCoro::Task<Transport> DesktopMediaHelpers::transport(QString appName)
{
    co_return Transport::of(co_await DesktopAXService::buttonLabels(appName, 40));
}

QCoro::Task<MacActionResult> DesktopMediaHelpers::ensurePlaying(QString appName, std::stop_token stop)
{
    const QString action = u"ensure_media_playing"_s;
    const Transport before = co_await transport(appName);
    if (before.pauseVisible) {
        co_return {Ok,
                   action,
                   u"Already playing (Pause visible). No click."_s,
                   {{u"state"_s, u"playing"_s}, {u"action"_s, u"noop"_s}}};
    }
    if (!before.playVisible) {
        co_return MacActionResult::failed(
            action, u"Cannot determine transport (sample: %1)."_s.arg(before.buttonTexts.mid(0, 8).join(", "_L1)),
            u"Open the player and ensure Play/Pause is visible."_s);
    }

    const MacActionResult click =
        co_await DesktopMacTools::macClickLabel({u"Play"_s, appName, u"AXButton"_s, true}, stop);
    const QString after = (co_await transport(appName)).playbackState();
    const bool isPressed = click.status == Ok;
    MacActionResult::Evidence evidence{{u"before"_s, u"paused"_s}, {u"after"_s, after}};
    if (isPressed)
        evidence.insert(u"action"_s, u"pressed_play"_s);
    co_return {click.status, action,
               u"%1 now=%2. click=%3"_s.arg(isPressed ? "Pressed Play once."_L1 : "Play was not pressed."_L1, after,
                                            click.toolLine()),
               evidence};
}
