#pragma once

#include "rules/battle_view.h"

#include <QVariantList>
#include <QtQml/qqmlregistration.h>

#include <functional>

// The words and buttons around the board of a battle.
struct BattleLook
{
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(bool isLoaded MEMBER isLoaded CONSTANT)
    Q_PROPERTY(QString banner MEMBER banner CONSTANT)
    Q_PROPERTY(bool isBannerGreen MEMBER isBannerGreen CONSTANT)
    Q_PROPERTY(QVariantList legend MEMBER legend CONSTANT)                  // of {name, isAlive}, in the order of the pens
    Q_PROPERTY(QString fireText MEMBER fireText CONSTANT)                   // empty: there is no such button
    Q_PROPERTY(bool canFire MEMBER canFire CONSTANT)
    Q_PROPERTY(bool isPlayer MEMBER isPlayer CONSTANT)
    Q_PROPERTY(bool canSurrender MEMBER canSurrender CONSTANT)

public:
    using NameOf = std::function<QString(qint64 userId)>;

    static BattleLook of(const BattleView &view, const NameOf &nameOf);

    bool isLoaded = false;
    QString banner;
    bool isBannerGreen = false;
    QVariantList legend;
    QString fireText;
    bool canFire = false;
    bool isPlayer = false;
    bool canSurrender = false;

    bool operator==(const BattleLook &) const = default;
};
