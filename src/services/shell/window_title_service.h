#pragma once

#include <QObject>

// The window's title: the open chat and the user's own name, as in "Weekend @ Anna".
class WindowTitleService : public QObject
{
    Q_OBJECT
public:
    using QObject::QObject;

    QString title() const { return m_title; }
    void setActiveChatTitle(const QString &title);      // none: no chat is open
    void setMyName(const QString &name);
    void reset();                                       // nobody is signed in

signals:
    void changed();

private:
    void set(QString &part, const QString &text);
    void apply();

    QString m_myName;
    QString m_activeChatTitle;
    QString m_title = "KOLTA";
};
