#pragma once

#include "utils/stored_names.h"

// Whose messages may raise a notification.
enum class NotificationMode { All, Contacts, Off };

template<>
struct StoredNames<NotificationMode>
{
    static constexpr const char *list[] = {"all", "contacts", "off"};
};
