#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

struct MascotAppearance;

/// Designs the mascot. Each change is stored at once.
class MascotEditorPage : public SettingsPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, shapes)
    SHOWN_CONSTANT(QList<SettingsChoice>, expressions)
    SHOWN_CONSTANT(QList<SettingsChoice>, colors)
    /// Titles of sections among the colours, by the id of the colour that each section begins with.
    SHOWN_CONSTANT(QVariantMap, colorSections)
    SHOWN(QString, shape)
    SHOWN(QString, expression)
    SHOWN(QString, color)
    SHOWN(QString, previewLabel)

public:
    explicit MascotEditorPage(AppState &app);

    Q_INVOKABLE void selectShape(const QString &id);
    Q_INVOKABLE void selectExpression(const QString &id);
    Q_INVOKABLE void selectColor(const QString &id);
    Q_INVOKABLE void setShowsMouth(bool isOn);
    Q_INVOKABLE void setAnimationEnabled(bool isOn);
    Q_INVOKABLE void surprise();
    Q_INVOKABLE void reset();

private:
    const MascotAppearance &appearance() const;
    template<typename Value>
    void write(Value MascotAppearance::*field, std::optional<Value> value);
    void store(const MascotAppearance &look);
};
