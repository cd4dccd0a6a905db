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
struct Stretch
{
    qsizetype start;
    qsizetype length;
};

/// Those of several signs: flags, keycaps, and pictures with a colour of their own or joined to others. Unless told their
/// font, Qt 6.4 draws them in pieces or without colour; a keycap also if U+FE0F stands in its middle.
QList<Stretch> emojiIn(const QString &text);
QTextCharFormat emoji(QTextCharFormat surrounding);
QTextCharFormat link(QTextCharFormat surrounding, const QString &url);

} // namespace ChatFormats
