#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <functional>

// A row of the settings, as it stands now.
struct Setting
{
    Q_GADGET
    QML_VALUE_TYPE(setting)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString icon MEMBER icon CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString subtitle MEMBER subtitle CONSTANT)
    Q_PROPERTY(QString value MEMBER value CONSTANT)
    Q_PROPERTY(QString tint MEMBER tint CONSTANT)
    Q_PROPERTY(bool isOn MEMBER isOn CONSTANT)
    Q_PROPERTY(bool isShown MEMBER isShown CONSTANT)
    Q_PROPERTY(bool isEnabled MEMBER isEnabled CONSTANT)
    Q_PROPERTY(bool leadsOn READ leadsOn CONSTANT)
    Q_PROPERTY(bool isSwitch READ isSwitch CONSTANT)
    Q_PROPERTY(bool isLoneSwitch READ isLoneSwitch CONSTANT)
    Q_PROPERTY(bool hasChip READ hasChip CONSTANT)
    Q_PROPERTY(bool isAction READ isAction CONSTANT)

public:
    enum Kind {
        Link,                               // the dialog closes, and something else opens
        Switch,
        LoneSwitch,                         // belongs to the row above; only the switch itself is pressed
        Choice,                             // a value on a chip
        PlainChoice,
        Action,
    };

    Kind kind = Action;
    QString name;
    QString icon;
    QString title;
    QString subtitle = {};
    QString value = {};
    bool isOn = false;
    QString tint = {};                      // "danger", "smart", "accent"; none: as usual
    bool isShown = true;
    bool isEnabled = true;
    std::function<void()> act = {};

    bool leadsOn() const { return kind == Link; }
    bool isSwitch() const { return kind == Switch; }
    bool isLoneSwitch() const { return kind == LoneSwitch; }
    bool hasChip() const { return kind == Choice; }
    bool isAction() const { return kind == Action; }
};
