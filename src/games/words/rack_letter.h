#pragma once

#include <QObject>

// One of the user's letters, on the rack or on the board.
struct RackLetter
{
    Q_GADGET
    Q_PROPERTY(QString letter MEMBER letter)
    Q_PROPERTY(int value MEMBER value)
    Q_PROPERTY(int position MEMBER position)
    Q_PROPERTY(qreal wobble MEMBER wobble)
    Q_PROPERTY(bool isSelected MEMBER isSelected)
    Q_PROPERTY(bool isChosen MEMBER isChosen)
    Q_PROPERTY(bool isLaid MEMBER isLaid)
    Q_PROPERTY(bool isFlying MEMBER isFlying)
    Q_PROPERTY(int row MEMBER row)
    Q_PROPERTY(int column MEMBER column)

public:
    qint64 id = 0;
    QString letter;                             // of a blank a star, until it is laid
    int value = 0;
    int position = 0;                           // on the rack, from the left
    qreal wobble = 0;
    bool isSelected = false;
    bool isChosen = false;                      // for the exchange
    bool isLaid = false;
    bool isFlying = false;                      // to where it is laid
    int row = 0;
    int column = 0;

    bool operator==(const RackLetter &) const = default;
};
