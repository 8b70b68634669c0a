#pragma once

#include "l10n/texts.h"
#include "utils/clock.h"

#include <QDate>
#include <QQmlParserStatus>

// A day that is being chosen between two others, and the month that is shown meanwhile. Days are written as in
// "2000-01-31": scripts would move a date by the time zone.
class DateChoice : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString date READ date WRITE setDate NOTIFY changed)
    Q_PROPERTY(QString earliest READ earliest WRITE setEarliest NOTIFY changed)
    Q_PROPERTY(QString latest READ latest WRITE setLatest NOTIFY changed)       // today unless set
    Q_PROPERTY(QString month READ month NOTIFY changed)                 // "January 2000"
    Q_PROPERTY(int year READ year NOTIFY changed)                       // these two of the month that is shown
    Q_PROPERTY(QVariantList days READ days NOTIFY changed)              // six weeks: { day, canBeChosen, isChosen }; day 0 in no month
    Q_PROPERTY(QStringList weekdays READ weekdays NOTIFY changed)
    Q_PROPERTY(int firstYear READ firstYear NOTIFY changed)
    Q_PROPERTY(int yearCount READ yearCount NOTIFY changed)
    Q_PROPERTY(bool hasEarlierMonth READ hasEarlierMonth NOTIFY changed)
    Q_PROPERTY(bool hasLaterMonth READ hasLaterMonth NOTIFY changed)

public:
    QString date() const { return m_date.toString(Qt::ISODate); }
    QString earliest() const { return m_earliest.toString(Qt::ISODate); }
    QString latest() const { return m_latest.toString(Qt::ISODate); }
    void setDate(const QString &date) { choose(QDate::fromString(date, Qt::ISODate)); }
    void setEarliest(const QString &date) { m_earliest = QDate::fromString(date, Qt::ISODate); }
    void setLatest(const QString &date) { m_latest = QDate::fromString(date, Qt::ISODate); }

    Q_INVOKABLE void chooseDay(int day);                                // of the month that is shown
    Q_INVOKABLE void moveDays(int count);
    Q_INVOKABLE void moveMonths(int count);                             // of the choice
    Q_INVOKABLE void showMonths(int count);                             // only what is shown
    Q_INVOKABLE void showYear(int year);

    QString month() const;
    int year() const { return m_shown.year(); }
    QVariantList days() const;
    QStringList weekdays() const;
    int firstYear() const { return m_earliest.year(); }
    int yearCount() const { return m_latest.year() - m_earliest.year() + 1; }
    bool hasEarlierMonth() const { return m_shown > m_earliest; }
    bool hasLaterMonth() const { return m_shown.addMonths(1) <= m_latest; }

    void classBegin() override;
    void componentComplete() override { choose(m_date); }       // the limits may have come after it

signals:
    void changed();

private:
    QLocale locale() const;
    void choose(const QDate &date);                                     // the nearest one that can be chosen
    void show(const QDate &month);

    Texts *m_texts = nullptr;
    QDate m_date = QDate(2000, 1, 1);
    QDate m_earliest = QDate(1900, 1, 1);
    QDate m_latest = Clock::current().now().date();
    QDate m_shown = QDate(2000, 1, 1);                                  // its first day
};
