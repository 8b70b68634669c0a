#include "phone_number.h"

namespace phone_number {

QString digits(const QString &text)
{
    QString found;
    for (const QChar c : text) {
        if (c >= u'0' && c <= u'9')
            found.append(c);
    }
    return found;
}

QString international(const QString &text)
{
    const QString number = digits(text);
    if (number.size() < 10)
        return {};
    const bool isNational = number.size() == 10 || (number.size() == 11 && number.startsWith(u'8'));
    return isNational ? "+7" + number.right(10) : u'+' + number;
}

} // namespace phone_number
