#pragma once

#include <QStringList>

// The phone numbers of all vCards in the text, as they were written.
QStringList phonesInVCards(const QString &text);
