#pragma once

#include <QString>

// The form of a Russian noun after a number: 1 участник, 2 участника, 5 участников.
QString russianPlural(qint64 number, const QString &one, const QString &few, const QString &many);

// "21 участник"
QString participantsRu(qint64 number);
