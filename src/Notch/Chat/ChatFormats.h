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
/// For flags, keycaps and the like. Unless told their font, Qt 6.4 draws them in pieces or without colour.
QTextCharFormat emoji(QTextCharFormat surrounding);
QTextCharFormat link(QTextCharFormat surrounding, const QString &url);

} // namespace ChatFormats
