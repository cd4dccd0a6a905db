#pragma once

#include <QByteArrayList>
#include <QMap>
#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>
#include <QUrl>

#include <algorithm>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

/// What a `TestServer` does with one request.
struct TestAnswer
{
    enum End { Complete, Hanging, Broken };

    QByteArray status = "200 OK"; ///< empty: nothing is said, there is only an `end`
    QByteArray headers;           ///< whole lines, such as "Retry-After: 3\r\n"
    QList<QByteArray> pieces;     ///< of the body
    std::chrono::milliseconds pause{}; ///< before each piece
    End end = Complete;
    bool isHeld = false; ///< the body waits for `release`
};

struct TestRequest
{
    QByteArray method;
    QByteArray path; ///< with the query
    QMap<QByteArray, QByteArray> headers; ///< names in lower case
    QByteArray body;
};

/// A web server on the loopback interface. Requests get its answers in turn, and the last one from then on.
class TestServer
{
public:
    explicit TestServer(QList<TestAnswer> answers, std::unique_ptr<QTcpServer> server = std::make_unique<QTcpServer>())
        : m_answers(std::move(answers)), m_server(std::move(server))
    {
        m_server->listen(QHostAddress::LocalHost);
        QObject::connect(m_server.get(), &QTcpServer::pendingConnectionAvailable, m_server.get(), [this] {
            while (QTcpSocket *socket = m_server->nextPendingConnection())
                serve(socket);
        });
    }
    TestServer(const QByteArray &status, const QByteArray &body) : TestServer({{.status = status, .pieces = {body}}}) {}

    QUrl url() const { return QUrl(QStringLiteral("http://127.0.0.1:%1/").arg(m_server->serverPort())); }
    const QList<TestRequest> &requests() const { return m_requests; }
    /// Answers to questions about the model itself, by path. They are no requests of the script.
    QMap<QByteArray, QByteArray> facts;
    QTcpServer &server() const { return *m_server; }
    qsizetype connections() const { return m_server->findChildren<QTcpSocket *>().size(); }
    void release()
    {
        for (const auto &send : std::exchange(m_held, {}))
            send();
    }

private:
    void serve(QTcpSocket *socket)
    {
        socket->setSocketOption(QAbstractSocket::LowDelayOption, 1); // each piece leaves at once
        QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
        const auto read = [this, socket, received = std::make_shared<QByteArray>()] {
            *received += socket->readAll();
            while (const auto request = takeRequest(*received)) {
                static const QByteArrayList askForFacts{"/props", "/api/ps", "/api/show", "/api/v0/models"};
                const auto asked = std::ranges::find_if(askForFacts, [&](const auto &end) { return request->path.endsWith(end); });
                if (asked != askForFacts.cend()) {
                    const QByteArray fact = facts.value(*asked);
                    answer(socket, fact.isEmpty() ? TestAnswer{.status = "404 Not Found"} : TestAnswer{.pieces = {fact}});
                    continue;
                }
                m_requests << *request;
                if (request->method == "HEAD") // only warms the connection, and uses up no answer
                    answer(socket, {.status = m_answers.constFirst().status, .headers = m_answers.constFirst().headers});
                else
                    answer(socket, m_answers.size() > 1 ? m_answers.takeFirst() : m_answers.constFirst());
            }
        };
        QObject::connect(socket, &QTcpSocket::readyRead, socket, read);
        read();
    }

    static std::optional<TestRequest> takeRequest(QByteArray &received)
    {
        const qsizetype headEnd = received.indexOf("\r\n\r\n");
        if (headEnd < 0)
            return std::nullopt;
        QList<QByteArray> lines = received.first(headEnd).replace('\r', "").split('\n');
        const QList<QByteArray> first = lines.takeFirst().split(' ');
        TestRequest request{.method = first.value(0), .path = first.value(1)};
        for (const QByteArray &line : std::as_const(lines)) {
            const qsizetype colon = line.indexOf(':');
            request.headers[line.first(colon).toLower()] = line.sliced(colon + 1).trimmed();
        }
        const qsizetype size = request.headers.value("content-length").toLongLong();
        if (received.size() < headEnd + 4 + size)
            return std::nullopt;
        request.body = received.sliced(headEnd + 4, size);
        received.remove(0, headEnd + 4 + size);
        return request;
    }

    void answer(QTcpSocket *socket, const TestAnswer &answer)
    {
        const bool hasBody = !answer.pieces.isEmpty() || answer.end != TestAnswer::Complete;
        if (!answer.status.isEmpty()) {
            socket->write("HTTP/1.1 " + answer.status + "\r\n" + answer.headers
                          + (hasBody ? "Transfer-Encoding: chunked\r\n\r\n" : "Content-Length: 0\r\n\r\n"));
        }
        if (answer.isHeld)
            m_held << [socket = QPointer(socket), answer] { socket ? sendPieces(socket, answer) : void(); };
        else if (hasBody)
            sendPieces(socket, answer);
    }

    static void sendPieces(QTcpSocket *socket, TestAnswer answer)
    {
        if (!answer.pieces.isEmpty()) {
            QTimer::singleShot(answer.pause, socket, [socket, answer]() mutable {
                const QByteArray piece = answer.pieces.takeFirst();
                if (!piece.isEmpty())
                    socket->write(QByteArray::number(piece.size(), 16) + "\r\n" + piece + "\r\n");
                sendPieces(socket, std::move(answer));
            });
        } else if (answer.end == TestAnswer::Complete) {
            socket->write("0\r\n\r\n");
        } else if (answer.end == TestAnswer::Broken) {
            socket->disconnectFromHost();
        }
    }

    QList<TestAnswer> m_answers;
    QList<TestRequest> m_requests;
    QList<std::function<void()>> m_held;
    std::unique_ptr<QTcpServer> m_server;
};
