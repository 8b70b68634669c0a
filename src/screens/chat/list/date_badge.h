#pragma once

#include "providers/chat/messages/message_order.h"
#include "utils/timer.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class EndlessList;
class Texts;

// Names the day of the topmost message while a conversation is scrolled.
class DateBadge : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(bool visible READ isVisible NOTIFY changed)

public:
    explicit DateBadge(const Texts &texts) : m_texts(texts) {}

    QString text() const { return m_text; }
    bool isVisible() const { return m_isVisible; }

    void update(const EndlessList &list, const MessageList &displayed);

signals:
    void changed();

private:
    static const Message &topmost(const EndlessList &list, const MessageList &displayed);

    const Texts &m_texts;
    QString m_text;
    bool m_isVisible = false;
    std::optional<milliseconds> m_updatedAt;
    Timer m_hiding;
};
