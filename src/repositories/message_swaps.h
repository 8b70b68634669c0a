#pragma once

#include "models/message.h"

#include <SQLiteCpp/SQLiteCpp.h>

// How a message that was written here becomes the service's copy of it, and stays that. Runs on the database thread,
// inside the caller's transaction.
namespace message_swaps {

// The confirmed message that a temporary one has become, when the temporary one is not stored any more. Writing the
// temporary message again would show it twice.
std::optional<qint64> confirmedCopyOf(SQLite::Database &db, const Message &temporary);

// Stores the message. A confirmed one gets as far as the stored copy at least.
void store(SQLite::Database &db, Message message);
// The same for a change to a stored message. One that was deleted meanwhile stays deleted.
void update(SQLite::Database &db, const Message &message);

void setStatus(SQLite::Database &db, qint64 id, MessageStatus status);

// Puts the service's message in the place of the temporary one, between the messages written before and after it.
void replace(SQLite::Database &db, qint64 temporaryId, Message message);

// Removes a temporary message that has outlived its confirmation; false when there was none.
bool heal(SQLite::Database &db, qint64 temporaryId, const Message &message);

} // namespace message_swaps
