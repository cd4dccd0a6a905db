#pragma once

#include <QStringView>

/// One of AT-SPI's roles, with the word that the program's rules know it by. It is found by its number, as toolkits
/// give the same role different names.
struct AtSpiRole
{
    enum Kind { Plain, Box, Field, Password, Terminal, Page };

    uint number;
    QStringView word;
    QStringView description;
    Kind kind = Plain;

    static AtSpiRole of(uint number);
};
