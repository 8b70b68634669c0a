#include "zid_tier.h"

#include <array>

namespace {
QString digitsOf(const QString &zid)
{
    QString digits;
    std::copy_if(zid.begin(), zid.end(), std::back_inserter(digits),
                 [](QChar character) { return character >= u'0' && character <= u'9'; });
    return digits;
}

bool isAllOne(QStringView digits)
{
    return digits.count(digits.front()) == digits.size();
}

bool alternates(const QString &digits)
{
    return digits.size() >= 6 && digits[0] != digits[1] && std::equal(digits.begin() + 2, digits.end(), digits.begin());
}

bool hasTwoHalves(const QString &digits)
{
    return digits.size() == 6 && isAllOne(QStringView(digits).first(3)) && isAllOne(QStringView(digits).last(3));
}

bool isRun(const QString &digits, int step)
{
    const auto breaks = [step](QChar a, QChar b) { return b.unicode() - a.unicode() != step; };
    return std::adjacent_find(digits.begin(), digits.end(), breaks) == digits.end();
}

bool hasThreeInARow(const QString &digits)
{
    for (int i = 0; i + 3 <= digits.size(); ++i) {
        if (isAllOne(QStringView(digits).sliced(i, 3)))
            return true;
    }
    return false;
}

bool isSilver(const QString &digits)
{
    std::array<int, 10> counts{};
    for (const QChar digit : digits)
        ++counts[digit.unicode() - u'0'];
    const auto distinct = std::count_if(counts.begin(), counts.end(), [](int count) { return count > 0; });
    const auto repeated = std::count_if(counts.begin(), counts.end(), [](int count) { return count > 1; });
    return hasThreeInARow(digits) || distinct == 2 || repeated >= 2;
}
}

ZidTier getZidTier(const QString &zid)
{
    const QString digits = digitsOf(zid);
    if (digits.size() < 4)
        return ZidTier::regular;
    const bool isPalindrome = std::equal(digits.begin(), digits.end(), digits.rbegin());
    if (isAllOne(digits) || alternates(digits) || hasTwoHalves(digits) || isRun(digits, 1) || isRun(digits, -1) || isPalindrome)
        return ZidTier::gold;
    return isSilver(digits) ? ZidTier::silver : ZidTier::regular;
}

QColor zidTierColor(ZidTier tier, const QColor &regular)
{
    switch (tier) {
    case ZidTier::gold: return QColor(0xD4, 0xA8, 0x43);
    case ZidTier::silver: return QColor(0x98, 0xA8, 0xB8);
    case ZidTier::regular: break;
    }
    return regular;
}
