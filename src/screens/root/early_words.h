#pragma once

#include "widgets/engine/engine_object.h"

#include <functional>

// What is typed between the click on a notification and the opening of its chat. It is meant for that one, and not for
// what still has the keyboard: EarlyWordsField takes it meanwhile.
class EarlyWords : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString text MEMBER m_text)

public:
    using Heir = std::function<void(const QString &)>;

    explicit EarlyWords(QObject *parent) : QObject(parent) {}
    static EarlyWords *create(QQmlEngine *engine, QJSEngine *) { return engineObject<EarlyWords>(engine); }

    void begin(Heir heir, const QString &text = {});
    QString take();                                         // the keyboard goes back, and nobody inherits
    bool settle();                                          // the heir gets them; false when there are none

signals:
    void begun();
    void ending();                                          // the text is complete after that

private:
    QString m_text;
    Heir m_heir;                                            // null while nothing is awaited
};
