#pragma once

#include <QString>

namespace phone_number {

QString digits(const QString &text);            // without anything else

// "+7" and ten digits for a national number, "+" and the digits for any other; null with fewer than ten digits.
QString international(const QString &text);

// As it stands in a field while it is typed: "+7 (912) 345-67-89", or a part of that.
QString masked(const QString &text);

// A whole national number in the same form; any other as it is.
QString shown(const QString &phone);

} // namespace phone_number
