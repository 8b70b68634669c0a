#pragma once

#include <QString>

#include <deque>
#include <functional>
#include <map>

namespace standin {

// What the service does for its clients: each thing at once, or one at a time when a test chooses their order.
class Traffic
{
public:
    // Things of one lane never overtake each other.
    void pass(const QString &lane, std::function<void()> action);

    // Whose socket it is: lanes must have the same names in every run.
    using NameOfPort = std::function<QString(quint16 port)>;
    void hold(NameOfPort nameOfPort);
    QString laneOf(quint16 port) const { return "socket " + (m_nameOfPort ? m_nameOfPort(port) : QString::number(port)); }

    // Does the next thing of the lane that `choose` picks out of so many; false when nothing waits.
    bool letOneGo(const std::function<int(int)> &choose);

private:
    NameOfPort m_nameOfPort;
    std::map<QString, std::deque<std::function<void()>>> m_lanes;       // none is empty
};

}
