#pragma once

#include "self_test.h"
#include "utils/timer.h"

#include <QList>

class MessageStream;
class V2Stack;

// Follows the stored messages of one chat for a moment.
class V2MessagesProbe : public SelfTest
{
public:
    explicit V2MessagesProbe(V2Stack &stack);
    ~V2MessagesProbe() override;

private:
    QString obstacle() const override;
    QCoro::Task<> runUnsafe() override;
    void watch(qint64 chatId);

    V2Stack &m_stack;
    std::unique_ptr<MessageStream> m_stream;
    Timer m_end;
};
