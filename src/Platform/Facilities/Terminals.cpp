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

QString Terminals::oneLine(QString text)
{
    static const Expression lineBreak(uR"(\r\n|[\n\r\x{85}\x{2028}\x{2029}])");
    static const Expression control(uR"(\p{Cc})");
    text = QString::fromUtf8(text.toUtf8()); // an expression finds nothing in a text with half a character
    return text.remove(u'⏎').trimmed().replace(lineBreak, u" ⏎ "_s).replace(control, u" "_s).trimmed();
}
