#pragma once

#include "utils/timer.h"

#include <QObject>

class DesktopWindow;
class SessionProviders;
class Texts;
struct Call;

// Says on the desktop who calls, while another program's window is in front. It goes when the call no longer rings here.
class CallNotice : public QObject
{
    Q_OBJECT

public:
    CallNotice(SessionProviders &providers, const Texts &texts, DesktopWindow &window);

private:
    void tellOf(const Call &call);
    void takeAway();

    SessionProviders &m_providers;
    const Texts &m_texts;
    DesktopWindow &m_window;
    Timer m_coming;
    bool m_isTold = false;
};
