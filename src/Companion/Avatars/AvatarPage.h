#pragma once

#include <QObject>
#include <QRectF>

/// One web view of the pool, as the pool needs it.
class AvatarPage : public QObject
{
    Q_OBJECT

public:
    static constexpr QSizeF cardSize{148, 158};
    /// A card that is narrower or lower than this can't show the face.
    static constexpr double leastCardSide = 80;

    /// The avatar's page, served from that folder.
    virtual void load(const QString &folder) = 0;
    virtual void loadHtml(const QString &html) = 0;
    /// Runs the script without waiting for it. Errors are lost.
    virtual void evaluate(const QString &script) = 0;

    /// The item that shows it; none while it is parked.
    virtual QObject *host() const = 0;
    virtual void setHost(QObject *item) = 0;
    virtual QRectF frame() const = 0;
    virtual void setFrame(const QRectF &frame) = 0;
    virtual bool isInVisibleWindow() const = 0;

    Q_SIGNAL void finished();
    /// The page has drawn its first model since it was loaded, or another model.
    Q_SIGNAL void drewFace();
    /// The page couldn't be loaded, or its model can't be shown. Not sent for a load that was cancelled, or cut off by
    /// the end of the renderer.
    Q_SIGNAL void failed(const QString &description);
    Q_SIGNAL void terminated();
    /// There is no WebGL here.
    Q_SIGNAL void cannotDraw();
};
