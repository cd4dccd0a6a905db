/*
 * Makes the C library hand freed heap memory back to the system.
 */
#include "Platform/FreedMemory.h"

#include <malloc.h>

void FreedMemory::giveBack()
{
    malloc_trim(0);
}
