#pragma once

#include "providers/chat/people/group_actions.h"
#include "screens/settings/errand.h"

#include <exception>

class QObject;

// Tells how something that was asked of a group has ended, also when its page has gone by then.
class GroupNotices : public Errand
{
public:
    explicit GroupNotices(const QObject &viewModel);

    void failed(const std::exception &error) const { complain(textOf(error)); }
    void tell(GroupActions::Outcome outcome) const;         // nothing where it is done
    void pictureFailed() const;

    static QString textOf(const std::exception &error);
};
