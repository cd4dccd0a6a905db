/*
 * Reads the text scale afresh from the presentation state and forwards its change signal to QML
 * bindings.
 */
#include "Notch/Style/Typography.h"

#include "Notch/AppForQml.h"

Typography::Typography()
{
    connect(AppForQml::state->presentation(), &PresentationState::uiTextScaleChanged, this, &Typography::scaleChanged);
}

double Typography::scale()
{
    return AppForQml::state->presentation()->uiTextScale();
}

#include "moc_Typography.cpp"
