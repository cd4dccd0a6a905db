#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <functional>
#include <optional>
#include <stop_token>

/// The clipboard.
class Pasteboard
{
public:
    /// `Selection` holds what was last selected with the mouse; most terminals paste that.
    enum class Board { General, Selection };
    struct Representation
    {
        QString type; ///< "text/plain", "image/png"
        QByteArray data;
        bool operator==(const Representation &) const = default;
    };
    struct Item
    {
        QList<Representation> representations;
        bool operator==(const Item &) const = default;
    };

    /// Put beside a text, this keeps clipboard managers from storing the text.
    static Representation secretMark() { return {QStringLiteral("x-kde-passwordManagerHint"), "secret"}; }

    virtual ~Pasteboard() = default;

    virtual void setText(const QString &) {}

    /// False if the program that has the content hangs. A paste by Qt would wait half a minute for it, and with it all
    /// of Brillhaven. Main thread only.
    virtual bool answers(Board) const { return true; }
    /// Copies of all that the board holds; none if the program that has it does not answer. Never on the main thread:
    /// this waits for that program, which may be Brillhaven itself.
    virtual std::optional<QList<Item>> items(Board) const { return {}; }
    /// Replaces what the board holds; false if that is refused. Main thread only.
    virtual bool write(const QList<Item> &, Board) { return false; }

    /// Puts a text on these boards for one paste by the program of a window, which `askForPaste` sets off. Then the
    /// boards get back what they held. True if that program fetched the text. It may fetch it again for a while, until
    /// `arrived` says that the text was seen there. Never on the main thread.
    virtual bool lend(const QString &, const QList<Board> &, quint32 /*window*/,
                      const std::function<bool()> & /*askForPaste*/, const std::stop_token & /*arrived*/)
    {
        return false;
    }
};
