/*
 * Holds a chosen day between two limits and, apart from it, the month on show. Every choice is
 * brought within the limits and turns the calendar to its month, while browsing moves only the
 * month. Both end in show(), which announces the change. classBegin() has to come first, as the
 * names of months and days depend on the texts' language.
 */
#include "date_choice.h"

namespace {

QDate firstOfMonth(const QDate &date)
{
    return QDate(date.year(), date.month(), 1);
}

} // namespace

void DateChoice::classBegin()
{
    m_texts = engineObject<Texts>(qmlEngine(this));
    connect(m_texts, &Texts::changed, this, &DateChoice::changed);
}

void DateChoice::choose(const QDate &date)
{
    // An invalid date, such as day 31 of a month with 30, leaves the choice as it was.
    if (date.isValid())
        m_date = std::clamp(date, m_earliest, m_latest);
    show(m_date);
}

void DateChoice::chooseDay(int day)
{
    choose(QDate(m_shown.year(), m_shown.month(), day));
}

void DateChoice::moveDays(int count)
{
    choose(m_date.addDays(count));
}

void DateChoice::moveMonths(int count)
{
    choose(m_date.addMonths(count));
}

void DateChoice::showMonths(int count)
{
    show(m_shown.addMonths(count));
}

void DateChoice::showYear(int year)
{
    show(QDate(year, m_shown.month(), 1));
}

void DateChoice::show(const QDate &month)
{
    // Limited before it is cut to the first: with January 15 as the earliest day, January 1 is
    // shown.
    m_shown = firstOfMonth(std::clamp(month, m_earliest, m_latest));
    emit changed();
}

QString DateChoice::month() const
{
    const QString name = locale().standaloneMonthName(m_shown.month());
    return name.left(1).toUpper() + name.mid(1) + u' ' + QString::number(m_shown.year());
}

QVariantList DateChoice::days() const
{
    // Cells before the first of the month: when it is a Wednesday (3) and weeks begin on Sunday
    // (7), (3 - 7 + 7) % 7 = 3.
    const int before = (m_shown.dayOfWeek() - locale().firstDayOfWeek() + 7) % 7;
    QVariantList days;
    for (int cell = 0; cell < 6 * 7; ++cell) {
        const QDate date = m_shown.addDays(cell - before);
        const bool isShown = date.month() == m_shown.month();
        days << QVariantMap{{"day", isShown ? date.day() : 0},
                            {"canBeChosen", isShown && date >= m_earliest && date <= m_latest},
                            {"isChosen", isShown && date == m_date}};
    }
    return days;
}

QStringList DateChoice::weekdays() const
{
    QStringList names;
    // Qt counts days from 1 for Monday to 7 for Sunday; a week from Sunday gives 7, 1, 2 and so
    // on.
    for (int day = 0; day < 7; ++day)
        names << locale().standaloneDayName((locale().firstDayOfWeek() - 1 + day) % 7 + 1, QLocale::ShortFormat);
    return names;
}

QLocale DateChoice::locale() const
{
    return m_texts->isRussian() ? QLocale(QLocale::Russian, QLocale::Russia) : QLocale(QLocale::English, QLocale::UnitedStates);
}
