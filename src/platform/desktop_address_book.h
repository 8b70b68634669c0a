#pragma once

#include "address_book.h"

// The address books of the desktop: what GNOME's data server offers, and the folder of vCards where KDE and
// others keep theirs. Desktops ask for no permission, so access is refused only where there is no address book.
class DesktopAddressBook : public AddressBook
{
public:
    QCoro::Task<bool> requestAccess() override;
    QCoro::Task<QStringList> phoneNumbers() override;
};
