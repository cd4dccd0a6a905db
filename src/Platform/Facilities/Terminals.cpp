/*
 * Gives the answers of a machine on which no terminal can be reached, each task ending without a
 * wait, and cleans text before it goes into a terminal.
 */
#include "Platform/Facilities/Terminals.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

QCoro::Task<TerminalFront> Terminals::bringToFront(TerminalProcess, Reach)
{
    co_return TerminalFront();
}

QCoro::Task<TerminalDelivery> Terminals::sendLine(TerminalProcess, QString, MayPressReturn, std::stop_token,
                                                  TerminalKey)
{
    co_return TerminalDelivery{.reason = Cases::label(Listening::NoTerminal)};
}

QCoro::Task<TerminalDelivery> Terminals::press(TerminalProcess, TerminalKey, std::stop_token)
{
    co_return TerminalDelivery{.reason = Cases::label(Listening::NoTerminal)};
}

QCoro::Task<Terminals::Opened> Terminals::open(QString, QString, std::stop_token)
{
    co_return TerminalNotOpened::NoneInstalled;
}

static QString withoutControls(QString text)
{
    // The pair `\r\n` stands first so that it becomes one line break, not two.
    static const Expression lineBreak(uR"(\r\n|[\r\x{85}\x{2028}\x{2029}])");
    static const Expression control(uR"([^\P{Cc}\n])");
    text = QString::fromUtf8(text.toUtf8()); // an expression finds nothing in a text with half a character
    // Marks already in the text go first, so that each one in the result of `oneLine` stands for a
    // line break. U+0085 is a control character too: it would become a space if `control` ran
    // before `lineBreak`.
    return text.remove(u'⏎').replace(lineBreak, u"\n"_s).replace(control, u" "_s).trimmed();
}

QString Terminals::asPaste(const QString &text)
{
    constexpr qsizetype onePiece = 4000; // bytes: a terminal's device holds 4 kB
    const QString paste = withoutControls(text);
    // Bytes count, not characters: 1400 times "€" takes 4200 bytes and goes as one line.
    return paste.toUtf8().size() <= onePiece ? paste : oneLine(text);
}

QString Terminals::oneLine(QString text)
{
    return withoutControls(std::move(text)).replace(u'\n', u" ⏎ "_s);
}
