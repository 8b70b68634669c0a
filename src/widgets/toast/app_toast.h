#pragma once

#include "utils/timer.h"
#include "widgets/engine/engine_object.h"
#include "widgets/engine/staged_list.h"

#include <QJSValue>

struct ToastOptions
{
    bool isError = false;
    QString action = {};                            // the label of a button; none without
    std::function<void()> onAction = {};
    std::optional<milliseconds> duration = {};
    qreal bottomInset = 0;
};

// The window's one short notice. A new one takes the place of the one that is shown. The time of an error runs only while the
// window is seen, and not below the program's lock.
class AppToast : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(StagedList *toasts READ toasts CONSTANT)
    Q_PROPERTY(StagedList *revealed READ revealed CONSTANT)

public:
    explicit AppToast(QObject *parent) : QObject(parent) {}
    static AppToast *create(QQmlEngine *engine, QJSEngine *) { return engineObject<AppToast>(engine); }

    void show(const QString &message, const ToastOptions &options);
    Q_INVOKABLE void show(const QString &message) { show(message, ToastOptions()); }
    // From QML: the options by the same names, `duration` in ms.
    Q_INVOKABLE void show(const QString &message, const QJSValue &options);
    Q_INVOKABLE void dismiss();
    Q_INVOKABLE void act();                         // the button was pressed

    bool isSeen() const { return m_isSeen; }        // or would be, if there were one
    void setSeen(bool isSeen);
    void setCovered(bool isCovered);

    // The other one: at the upper edge, letter by letter. It goes by itself.
    void reveal(const QString &message, bool isError);
    // What comes of something late: a button by which one may still undo something else keeps its place.
    void tell(const QString &message, bool isError = false);

    StagedList *toasts() { return &m_toasts; }
    StagedList *revealed() { return &m_revealed; }

private:
    void run();
    void followSight();

    StagedList m_toasts;
    StagedList m_revealed;
    std::function<void()> m_onAction;
    bool m_isWindowSeen = true;
    bool m_isCovered = false;
    bool m_isSeen = true;
    bool m_isError = false;
    milliseconds m_left{0};                         // of the time that it is shown for
    milliseconds m_runsSince{0};
    Timer m_hiding;
};
