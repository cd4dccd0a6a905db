#pragma once

#include "Island/Chat/ChatSection.h"

#include <QTextFormat>

/// How the lines of a reply are set. Only headings and list markers follow the text scale.
namespace ChatFormats {

inline constexpr double lineSpacing = 2;

QTextBlockFormat block(const ChatLine &line);
QTextCharFormat text(ChatLine::Style style);
QTextCharFormat marker();
QTextCharFormat marked(QTextCharFormat surrounding, MarkedText::Mark::Kind kind);
/// What Qt 6.4 would draw otherwise than it was written, unless it has a format of its own. One is an emoji of several
/// signs: a flag, a keycap, a picture with a colour of its own or joined to others. It would be in pieces or black, and a
/// keycap is so also if U+FE0F stands in its middle. The other is "->" and the like, for which Inter has an arrow.
struct Sign
{
    qsizetype start;
    qsizetype length;
    bool isEmoji;
};

QList<Sign> signsIn(const QString &text);
QTextCharFormat sign(QTextCharFormat surrounding, bool isEmoji);
QTextCharFormat link(QTextCharFormat surrounding, const QString &url);

} // namespace ChatFormats
