#include "chat_group_provider.h"

void ChatGroupProvider::reset()
{
    m_groups.clear();
    emit changed();
}
