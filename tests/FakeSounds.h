/*
 * Plays nothing and lists the requested sounds in order, repeats included.
 */
#pragma once

#include "Platform/Facilities/Sounds.h"

#include <QList>

class FakeSounds : public Sounds
{
public:
    QList<Sound> played;

    void play(Sound sound) override { played << sound; }
};
