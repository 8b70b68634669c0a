/*
 * Checks the function that brings a written phone number into its international form, where an
 * empty result means that the text is no usable number.
 */
#include "utils/phone_number.h"

#include <QTest>

class PhoneNumberTest : public QObject
{
    Q_OBJECT
private slots:
    void numbersTakeTheirInternationalForm_data()
    {
        QTest::addColumn<QString>("written");
        QTest::addColumn<QString>("number");
        QTest::newRow("national with 8") << "8 (912) 345-67-89" << "+79123456789";
        QTest::newRow("international") << "+7 912 345 67 89" << "+79123456789";
        QTest::newRow("ten digits") << "9123456789" << "+79123456789";
        // The leading 7 is no country code here, as there are just ten digits: +7 still goes in
        // front.
        QTest::newRow("ten digits that begin with 7") << "701 234 56 78" << "+77012345678";
        QTest::newRow("another country") << "+380 44 123 45 67" << "+380441234567";
        // QChar::isDigit accepts these ten characters, so a check by it alone would let them
        // through.
        QTest::newRow("digits of another script") << QString::fromUtf8("٩٩٩٩٩٩٩٩٩٩") << QString();
        QTest::newRow("too short") << "12-345" << QString();
    }

    void numbersTakeTheirInternationalForm()
    {
        QFETCH(QString, written);
        QTEST(phone_number::international(written), "number");
    }
};

QTEST_GUILESS_MAIN(PhoneNumberTest)
#include "phone_number_test.moc"
