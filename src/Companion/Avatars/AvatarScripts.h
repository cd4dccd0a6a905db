#pragma once

#include "Companion/Avatars/AvatarPageState.h"

/// Scripts that drive the avatar's page. A function that the page has not defined yet is skipped.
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
