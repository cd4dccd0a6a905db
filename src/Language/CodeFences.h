#pragma once

#include <QString>

#include <vector>

/// Where a text that is read line by line is in code.
class CodeFences
{
public:
    /// Whether this line begins or ends code. A fence of the other kind belongs to the code, and so does one within
    /// markdown that is shown as code.
    bool isFence(QStringView line)
    {
        line = line.trimmed();
        const Fence fence = fenceOf(line);
        if (fence.length < 3)
            return false;
        const QStringView language = line.sliced(fence.length).trimmed();
        if (m_open.empty()) {
            if (fence.sign == u'`' && language.contains(u'`')) // code within a line
                return false;
            m_isMarkdown = language.startsWith(u"md") || language.startsWith(u"markdown");
        } else if (!language.isEmpty()) {
            if (m_isMarkdown && fence.sign == m_open.back().sign && fence.length == m_open.back().length)
                m_open.push_back(fence);
            return false;
        } else if (fence.sign != m_open.back().sign || fence.length < m_open.back().length) {
            return false;
        } else {
            m_open.pop_back();
            return m_open.empty();
        }
        m_open.push_back(fence);
        return true;
    }

    bool isOpen() const { return !m_open.empty(); }

private:
    struct Fence
    {
        QChar sign;
        qsizetype length;
    };

    static Fence fenceOf(QStringView line)
    {
        if (!line.startsWith(u'`') && !line.startsWith(u'~'))
            return {};
        qsizetype length = 1;
        while (length < line.size() && line[length] == line.front())
            ++length;
        return {line.front(), length};
    }

    std::vector<Fence> m_open;
    bool m_isMarkdown = false;
};
