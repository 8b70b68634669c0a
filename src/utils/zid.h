#pragma once

#include <QString>

#include <algorithm>

// The service's own accounts have handles of nothing but zeros.
inline bool isOfficialZid(const QString &zid)
{
    return zid.size() > 3 && std::all_of(zid.begin(), zid.end(), [](QChar digit) { return digit == u'0'; });
}
