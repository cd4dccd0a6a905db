#pragma once

#include "Dictation/Input/OwnField.h"
#include "Dictation/Input/TextInjector.h"
#include "Dictation/Take/DictatedText.h"
#include "Dictation/Take/DictationFinishRouting.h"

class DictationController;
class TakeStrip;

/// Takes finished text to its place, and tells the user how that went. After the stop it does neither.
namespace DictationDelivery {

/// Where the user was when the key went down.
struct Destination
{
    std::optional<PressToTypeLocalInsert> localInsert = {};
    OwnField ownField = {};
    TextPlace place = {}; ///< in another application
    bool isKnown = false; ///< looking that up takes a moment

    bool isSecret() const { return ownField.isSecret() || place.isSecret(); }
    QString selectedText() const { return localInsert ? ownField.selectedText() : place.selectedText; }
};

struct Finished
{
    QString text;
    DictatedText::Prepared::Source source;
    WantPaste wantPaste;
    Destination destination;
    bool isChatGoingOn = false;
};

QCoro::Task<> finishWithText(DictationController *dictation, TakeStrip *strip, Finished finished, std::stop_token stop);

/// Types a test line into the application in front.
QCoro::Task<> testPaste(DictationController *dictation, std::stop_token stop);

} // namespace DictationDelivery
