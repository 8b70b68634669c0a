#pragma once

#include "l10n/texts.h"
#include "models/message.h"

// What happened in a group, as a line between its messages.
QString systemLine(const Message &message, const Texts &texts);
