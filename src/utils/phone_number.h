#pragma once

#include <QString>

namespace phone_number {

QString digits(const QString &text);            // without anything else

// "+7" and ten digits for a national number, "+" and the digits for any other; null with fewer than ten digits.
QString international(const QString &text);

} // namespace phone_number
