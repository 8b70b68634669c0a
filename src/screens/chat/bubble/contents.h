#pragma once

#include <QVariant>
#include <QtQml/qqmlregistration.h>

#include <optional>

// One of the things that a row or a bubble shows, and how.
struct Content
{
    QLatin1StringView file;                 // "FileLine": FileLine.qml draws it, a ContentItem
    QVariant value;                         // its `content`; invalid where the file needs none
    qreal below = 0;                        // the space under it
    qreal above = 0;
    qreal side = 0;                         // on its left and on its right

    bool operator==(const Content &) const = default;
};

// From top to bottom.
struct Contents
{
    Q_GADGET
    QML_VALUE_TYPE(contents)

public:
    QList<Content> list;

    template<typename T>
    void add(QLatin1StringView file, const T &value, qreal below = 0)
    {
        list.append({file, QVariant::fromValue(value), below});
    }
    template<typename T>
    void add(QLatin1StringView file, const std::optional<T> &value, qreal below = 0)       // nothing where there is none
    {
        if (value)
            add(file, *value, below);
    }
    void add(QLatin1StringView file) { list.append({file, {}}); }

    bool operator==(const Contents &) const = default;
};
