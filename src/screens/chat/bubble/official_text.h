#pragma once

#include "utils/official_actions.h"

struct Chat;
struct Message;

// Messages of the service's own account. Until one is answered, its links are buttons: whoever has their addresses can
// answer, and sign in.
bool isFromOfficial(const Message &message, const Chat *chat);      // null: it isn't known where
OfficialText officialText(const Message &message, bool isFromOfficial);
QString shownWords(const Message &message, bool isFromOfficial);    // where there are no buttons
QString shownWords(const Message &message, const Chat *chat);
// Without markup, and of an endless text only the beginning: lists of chats ask at each change.
QString previewWords(const Message &message, bool isFromOfficial);
