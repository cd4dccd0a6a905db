#include "App/Turn/TurnAnswer.h"

#include "Platform/Background.h"
#include "Voice/SpeechSanitizer.h"

TurnAnswer TurnAnswer::of(const QString &reply)
{
    const QString display = SpeechSanitizer::sanitizeForChat(reply).trimmed();
    const QString spoken = SpeechSanitizer::sanitizeForSpeech(reply);
    return {display.isEmpty() ? spoken : display,
            spoken.isEmpty() ? SpeechSanitizer::sanitizeForSpeech(display) : spoken};
}

QCoro::Task<TurnAnswer> TurnAnswer::inBackground(QString reply)
{
    co_return co_await Background::ResultOf([reply] { return of(reply); });
}
