#pragma once

#include <QList>
#include <QString>

// Counts by name, in the order in which the names first came up.
class Tally
{
public:
    int add(const QString &name, int count = 1)         // answers the name's new count
    {
        for (auto &[known, total] : m_counts) {
            if (known == name)
                return total += count;
        }
        m_counts.append({name, count});
        return count;
    }
    void add(const Tally &other)
    {
        for (const auto &[name, count] : other.m_counts)
            add(name, count);
    }
    bool isEmpty() const { return m_counts.isEmpty(); }

    QString toString() const                            // "a=1, b=2"
    {
        QStringList parts;
        for (const auto &[name, count] : m_counts)
            parts << name + u'=' + QString::number(count);
        return parts.join(QLatin1String(", "));
    }

private:
    QList<std::pair<QString, int>> m_counts;
};
