#pragma once

#include <QCoroTask>
#include <QStringList>

#include <stdexcept>

// The address book may be read, but could not be.
class AddressBookError : public std::runtime_error
{
public:
    explicit AddressBookError(const QString &what) : std::runtime_error(what.toStdString()) {}
};

// The people that the user keeps on this machine.
class AddressBook
{
public:
    virtual ~AddressBook() = default;

    virtual QCoro::Task<bool> requestAccess() = 0;              // false: refused, or there is none
    // Of everybody, as they were written. Throws AddressBookError.
    virtual QCoro::Task<QStringList> phoneNumbers() = 0;
};

// For tests: a fixed list.
class ScriptedAddressBook : public AddressBook
{
public:
    QCoro::Task<bool> requestAccess() override { co_return isGranted; }
    QCoro::Task<QStringList> phoneNumbers() override { co_return numbers; }

    bool isGranted = true;
    QStringList numbers;
};
