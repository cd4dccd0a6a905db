#include "App/Automation/HTTPRequestReader.h"

#include "Support.h"

#include <QElapsedTimer>

TEST(HTTPRequestReader, isCompleteJustWhenTheWholeWouldBeHoweverItIsCut)
{
    const QByteArray requests[] = {
        "GET /é HTTP/1.1\r\nContent-Length: 6\r\n\r\n€😀", "GET / HTTP/1.1\r\n\r\n", "GET\r\n\r\nGET / HTTP/1.1\r\n\r\n",
        "GET /\xf0\x9f HTTP/1.1\r\n\r\n", "GET /😀\x80\x80\x80\x80 HTTP/1.1\r\n\r\n",
    };
    for (const QByteArray &bytes : requests) {
        for (qsizetype step = 1; step <= bytes.size(); ++step) {
            HTTPRequestReader reader;
            for (qsizetype at = 0; at < bytes.size(); at += step) {
                EXPECT_EQ(bool(reader.add(bytes.mid(at, step))), bool(HTTPRequest::parse(bytes.left(at + step))))
                    << bytes.toStdString() << " at " << at << " in steps of " << step;
            }
        }
    }
}

TEST(HTTPRequestReader, doesNotReadALongBeginningAgainForEachByte)
{
    const QByteArray filler = QByteArray("é\r\n").repeated(100'000);
    const QByteArray beginnings[] = {
        filler,
        "GET\r\n" + filler + "\r\n",
        "GET /\r\n\r\n" + filler + '\xff',
        "GET /\r\nContent-Length: 999999\r\n" + filler + "\r\n",
    };
    for (const QByteArray &beginning : beginnings) {
        HTTPRequestReader reader;
        reader.add(beginning);
        QElapsedTimer taken; // milliseconds are enough, and reading again takes minutes
        taken.start();
        for (int count = 0; count < 100'000; ++count)
            ASSERT_TRUE(!reader.add("x") && !taken.hasExpired(60'000)) << beginning.left(40).toStdString();
    }
}
