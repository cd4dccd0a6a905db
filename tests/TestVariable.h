#pragma once

#include <QByteArray>

/// An environment variable with another value, or with none, while this lives.
class TestVariable
{
public:
    explicit TestVariable(const char *name, const QByteArray &value = {}) : m_name(name), m_before(qgetenv(name)) { set(value); }
    ~TestVariable() { set(m_before); }
    TestVariable(const TestVariable &) = delete;
    TestVariable &operator=(const TestVariable &) = delete;

    void set(const QByteArray &value) const { value.isNull() ? qunsetenv(m_name) : qputenv(m_name, value); }

private:
    const char *m_name;
    QByteArray m_before;
};
