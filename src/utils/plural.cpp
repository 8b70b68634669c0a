#include "plural.h"

#include "texts/interface_text.h"

#include <QStringList>

QString russianPlural(qint64 number, const QString &one, const QString &few, const QString &many)
{
    const qint64 lastTwo = qAbs(number) % 100;
    const qint64 last = lastTwo % 10;
    if (lastTwo > 10 && lastTwo < 15)
        return many;
    if (last == 1)
        return one;
    return last >= 2 && last <= 4 ? few : many;
}

QString participantsRu(qint64 number)
{
    const QStringList forms = fixedText<"participantForms">().split(u' ');
    return QString::number(number) + u' ' + russianPlural(number, forms[0], forms[1], forms[2]);
}
