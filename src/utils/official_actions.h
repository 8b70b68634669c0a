#pragma once

#include <QList>
#include <QObject>

// A line of the service's own account that is shown as a button: "✅ Yes: https://…".
struct OfficialAction
{
    Q_GADGET
    Q_PROPERTY(QString label MEMBER label CONSTANT)
    Q_PROPERTY(QString url MEMBER url CONSTANT)
    Q_PROPERTY(bool isPositive READ isPositive CONSTANT)
    Q_PROPERTY(bool isNegative READ isNegative CONSTANT)

public:
    QString icon;                           // "" without one
    QString label;
    QString url;

    bool isPositive() const { return icon == u"✅"; }
    bool isNegative() const { return icon == u"❌"; }
    bool operator==(const OfficialAction &) const = default;
};

struct OfficialText
{
    QString text;                           // what is left without the actions
    QList<OfficialAction> actions;
};

OfficialText splitOfficialActions(const QString &text);
