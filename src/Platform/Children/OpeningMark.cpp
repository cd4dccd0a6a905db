/*
 * Makes startup ids from the process id, a running number and the time the user last asked for a
 * program. `environmentFor` makes such a mark, announces it through the X server's root window and
 * puts it into the environment for the program. Time and counter are shared by all threads, and a
 * mark takes the time that is set when it is made, so `setAskedAt` has to come first.
 */
#include "Platform/Children/OpeningMark.h"

#include "Platform/Linux/X11/XConnection.h"

#include <QFileInfo>

#include <atomic>
#include <cstring>

#include <unistd.h>

using namespace Qt::StringLiterals;
using OpeningMark::Time;

Time OpeningMark::now()
{
    return std::chrono::duration_cast<Time>(std::chrono::steady_clock::now().time_since_epoch());
}

static std::atomic<Time> latestAskedAt = OpeningMark::longAgo;

void OpeningMark::setAskedAt(Time time)
{
    latestAskedAt = time;
}

Time OpeningMark::askedAt()
{
    return latestAskedAt;
}

static std::atomic<int> count = 0;

static QString numbered(int number)
{
    return u"brillhaven-%1-%2_TIME"_s.arg(::getpid()).arg(number);
}

QString OpeningMark::make()
{
    return numbered(++count) + QString::number(askedAt().count());
}

bool OpeningMark::isLatest(const QString &mark)
{
    // "_TIME" closes the number, so mark 12 isn't taken for mark 1. The time behind it doesn't
    // count.
    return mark.startsWith(numbered(count));
}

static void announce(const QString &mark, const QString &program)
{
    XConnection x;
    if (!x.isOpen())
        return;
    // By the real file's name window managers recognize the window of a program that ignores the mark, such as xterm.
    const QString name = QFileInfo(QFileInfo(program).canonicalFilePath()).fileName();
    const QByteArray text =
        u"new: ID=\"%1\" NAME=\"%2\" BIN=\"%2\" SCREEN=%3"_s.arg(mark, name).arg(x.screen()).toUtf8();
    const char *type = "_NET_STARTUP_INFO_BEGIN";
    const xcb_window_t sender = x.createHiddenWindow();
    // Each message holds 20 bytes. A text of 39 takes two, the second with 19 bytes and the zero;
    // one of 40 needs a third, all zeros, to show where it ends.
    for (qsizetype sent = 0; sent <= text.size();
         sent += sizeof(xcb_client_message_data_t)) { // with the zero at its end
        xcb_client_message_event_t part{
            .response_type = XCB_CLIENT_MESSAGE, .format = 8, .window = sender, .type = x.atom(type)};
        const QByteArray data = text.mid(sent, sizeof part.data);
        std::memcpy(part.data.data8, data.constData(), size_t(data.size()));
        xcb_send_event(x.xcb(), false, x.root(), XCB_EVENT_MASK_PROPERTY_CHANGE, reinterpret_cast<char *>(&part));
        type = "_NET_STARTUP_INFO";
    }
    x.catchUp();
}

QProcessEnvironment OpeningMark::environmentFor(const QString &program)
{
    const QString mark = make();
    announce(mark, program);
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(variable.toString(), mark);
    return environment;
}
