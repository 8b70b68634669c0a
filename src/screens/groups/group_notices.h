#pragma once

#include "screens/shell/late_toast.h"

#include <exception>

class Texts;

// Tells how something that was asked of a group has ended, also when its page has gone by then.
class GroupNotices : public LateToast
{
public:
    explicit GroupNotices(const QObject &viewModel);

    void failed(const std::exception &error) const { fail(textOf(error)); }
    void failed() const;                                    // where no reason is known
    void pictureFailed() const;

    static QString textOf(const std::exception &error);

private:
    const Texts &m_texts;
};
