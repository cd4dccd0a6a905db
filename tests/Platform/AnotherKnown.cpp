#include "Platform/Platform.h"

namespace {

struct Known
{
    QString answer;
};

} // namespace

void *knownOfAnotherFile()
{
    return &Platform::current().shared<Known>();
}
