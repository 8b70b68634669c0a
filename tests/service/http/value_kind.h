#pragma once

#include <QJsonObject>

namespace standin::value_kind {

// Members of an object: "name:kind" each, "name?:kind" where it may be missing, " | " between forms of which one has
// to fit. Null when all is well, else what isn't.
//
// A kind is one of the words in value_kind.cpp or "=a|b" for fixed texts. "[]" behind it makes it a list, "[50]" one of
// at most 50, "+" one that isn't empty, "?" lets null stand in its place.
QString faultIn(const QJsonObject &object, const QString &members);

// The same for values that travel as texts: parameters and the fields of forms.
QString faultInTexts(const QList<std::pair<QString, QString>> &texts, const QString &members);

}
