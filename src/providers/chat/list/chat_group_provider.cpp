#include "chat_group_provider.h"

void ChatGroupProvider::forgetAccount()
{
    m_groups.clear();
    emit changed();
}
