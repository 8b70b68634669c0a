/*
 * Checks that the phone numbers of several cards in one string are found in their order.
 */
#include "utils/vcard.h"

#include <QTest>

class VcardTest : public QObject
{
    Q_OBJECT
private slots:
    void phonesAreFoundHoweverTheyAreWritten()
    {
        const QStringList phones = phonesInVCards(
            "BEGIN:VCARD\r\nVERSION:3.0\r\nFN:Vera\r\nTEL;TYPE=CELL:+7 912 345-67-89\r\n"
            "item1.TEL:8 (495) 123-45\r\n -67\r\nNOTE:TEL:1\r\nTELEX:2\r\nEND:VCARD\r\n"
            "BEGIN:VCARD\nVERSION:4.0\ntel;VALUE=uri;TYPE=\"voice,home\":tel:+1-555-0100;ext=5\nEND:VCARD");
        // The line that begins with a blank continues the number before it. NOTE and TELEX are
        // other properties, and "tel:" and ";ext=5" are not part of the number.
        QCOMPARE(phones, QStringList({"+7 912 345-67-89", "8 (495) 123-45-67", "+1-555-0100"}));
    }
};

QTEST_GUILESS_MAIN(VcardTest)
#include "vcard_test.moc"
