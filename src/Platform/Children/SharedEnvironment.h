#pragma once

#include <QProcessEnvironment>

/// An environment that several threads may read at once, and its copies too. Qt decodes each value when it is first
/// read, into memory that all copies share and without a lock; here all values are decoded beforehand.
inline QProcessEnvironment sharedEnvironment(QProcessEnvironment environment)
{
    (void)environment.toStringList();
    return environment;
}
