#pragma once

#include "Platform/Cases.h"

/// Something that the setup has the user try in the running program, in this order.
enum class TutorialDrill { TypePaste, TalkConfirm, Sessions, HoverMinimize };
CASES(TutorialDrill, {TypePaste, u"typePaste"}, {TalkConfirm, u"talkConfirm"}, {Sessions, u"sessions"},
      {HoverMinimize, u"hoverMinimize"})

namespace TutorialDrills {

inline constexpr QStringView typePastePhrase = u"remind me to call mom friday afternoon";

QString title(TutorialDrill drill, const QString &personaName);
QString instruction(TutorialDrill drill, const QString &typeLabel, const QString &talkLabel);

bool matchesTypePastePhrase(const QString &text);
bool matchesTalkPhrase(const QString &text, const QString &personaName);

} // namespace TutorialDrills
