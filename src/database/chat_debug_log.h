#pragma once

#include <QStringList>

// The latest steps of the way from the service to the conversation, for those who look into a fault.
class ChatDebugLog
{
public:
    void add(const QString &text);          // never a message's text
    const QStringList &lines() const { return m_lines; }        // newest first

private:
    QStringList m_lines;
};
