#pragma once

#include <QStringView>

/// One of AT-SPI's numbered roles, in the words that our rules compare. Their names differ from toolkit to toolkit.
struct AtSpiRole
{
    enum Kind { Plain, Box, Field, Password, Terminal, Page };

    uint number;
    QStringView word;
    QStringView description;
    Kind kind = Plain;

    static AtSpiRole of(uint number);
};
