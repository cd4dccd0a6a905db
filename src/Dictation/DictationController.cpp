#include "Dictation/DictationController.h"

#include "Platform/Platform.h"

DictationController &DictationController::shared()
{
    return Platform::current().shared<DictationController>();
}

#include "moc_DictationController.cpp"
