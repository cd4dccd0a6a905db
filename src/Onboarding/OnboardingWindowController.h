#pragma once

#include <QObject>

#include <memory>

class QQmlEngine;
class QQuickView;

/// The setup's window. It is shown while the setup is presented; closing it postpones the setup.
class OnboardingWindowController : public QObject
{
public:
    explicit OnboardingWindowController(QQmlEngine &engine);
    ~OnboardingWindowController() override;

    void show();
    void hide();

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void makeWindow();

    QQmlEngine &m_engine;
    std::unique_ptr<QQuickView> m_window; ///< made when it is first shown: most launches never need it
};
