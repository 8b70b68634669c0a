/*
 * Joins folded lines first, so that a number broken across two is found whole, then collects each
 * TEL line's value.
 */
#include "vcard.h"

#include <QRegularExpression>

QStringList phonesInVCards(const QString &text)
{
    static const QRegularExpression fold("\\r?\\n[ \\t]");
    // "item1.TEL;TYPE=CELL:tel:+123;ext=4" yields "+123".
    static const QRegularExpression phone("(?im)^(?:[^.:;\\r\\n]+\\.)?TEL(?:;[^:\\r\\n]*)?:(?:tel:)?([^;\\r\\n]+)");
    QStringList phones;
    const QString unfolded = QString(text).remove(fold);
    for (auto match = phone.globalMatch(unfolded); match.hasNext();)
        phones.append(match.next().captured(1).trimmed());
    return phones;
}
