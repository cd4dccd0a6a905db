#pragma once

#include "Companion/Avatars/AvatarPage.h"

#include <QPointer>
#include <QQuickItem>

/// A page of the pool in a real web view.
class AvatarEnginePage : public AvatarPage
{
public:
    /// Null if there is no web engine. A parked page lies unseen in `incubator`: without a window, or in a hidden one,
    /// the engine would ask sixty times a second whether its last frame was taken.
    static std::unique_ptr<AvatarPage> make(QQmlEngine &engine, QQuickItem *incubator);
    ~AvatarEnginePage() override;

    void load(const QString &folder) override;
    void loadHtml(const QString &html) override;
    void evaluate(const QString &script) override;

    QObject *host() const override { return m_view->parentItem() == m_incubator ? nullptr : m_view->parentItem(); }
    void setHost(QObject *item) override;
    QRectF frame() const override { return {m_view->position(), m_view->size()}; }
    void setFrame(const QRectF &frame) override;
    bool isInVisibleWindow() const override;

private:
    QString m_folder;
    QPointer<QQuickItem> m_incubator;
    std::unique_ptr<QQuickItem> m_view;
};
