#pragma once

#include "l10n/texts.h"

// The day of a message as the conversation names it: "Today", "Yesterday", "Mon" within a week, else "Mar 5, 2024".
QString dayLabel(const Texts &texts, const QDateTime &time);
