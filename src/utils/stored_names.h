#pragma once

#include <QString>

#include <algorithm>
#include <iterator>
#include <optional>

// For enumerations whose values are stored by name: a specialisation lists the names in the order of the values.
template<typename Enum>
struct StoredNames;

template<typename Enum>
QString nameOf(Enum value)
{
    return QString::fromLatin1(StoredNames<Enum>::list[int(value)]);
}

template<typename Enum>
Enum valueNamed(const std::optional<QString> &name, Enum otherwise)
{
    const auto &names = StoredNames<Enum>::list;
    const auto found = std::find(std::begin(names), std::end(names), name.value_or(QString()));
    return found == std::end(names) ? otherwise : Enum(found - std::begin(names));
}
