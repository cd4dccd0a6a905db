#pragma once

#include "Companion/Avatars/AvatarPageState.h"

/// The calls that drive the avatar's page. One that the page has not defined yet does nothing.
namespace AvatarScripts {

QString setState(const QString &json);
/// For a page that has just been loaded.
QString pendingState(const QString &json);
QString setFraming(const AvatarFraming &framing);
QString setLipSync(double level);
QString setLook(double nx, double ny);
QString speakVisemes(QString text, double seconds);
QString clearVisemes();
QString setEmotion(const QString &name, int holdMs);
QString playAnim(const QString &name);
QString lockLookToUser(qint64 milliseconds);
QString unlockLook();
QString wake();
QString suspend();
QString resume();
QString dropUserModels();
QString preloadModels();

} // namespace AvatarScripts
