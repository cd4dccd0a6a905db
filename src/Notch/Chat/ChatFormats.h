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
struct Emoji
{
    qsizetype start;
    qsizetype length;
};

/// Those of several signs: a flag, a keycap, a picture with a colour of its own or joined to others. Without a format of
/// their own Qt 6.4 would draw them in pieces or black, and a keycap is so also if U+FE0F stands in its middle.
QList<Emoji> emojiIn(const QString &text);
QTextCharFormat emoji(QTextCharFormat surrounding);
QTextCharFormat link(QTextCharFormat surrounding, const QString &url);

} // namespace ChatFormats
