#pragma once

#include "App/Lists/KeyedListModel.h"

#include <QtQml/qqmlregistration.h>

/// The steps of the run that was presented last.
class RunStepsModel : public KeyedListModel
{
    Q_OBJECT
    QML_ELEMENT

public:
    RunStepsModel();

private:
    void follow();
};
