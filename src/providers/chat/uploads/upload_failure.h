#pragma once

#include <QString>

#include <exception>
#include <optional>
#include <stdexcept>

class MissingFile : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Why an upload failed, as far as its further course depends on it.
struct UploadFailure
{
    enum Kind {
        Refused,                            // by the service, or before it was asked
        NoLink,                             // no connection, or one that broke
        BadLink,                            // a connection that can't be trusted or understood
        Abandoned,                          // the account was left; its next visit goes on with it
        Unusable,                           // a file that is damaged or gone, or can't be read; the text is for the user
        Other,                              // trying again changes nothing
    };

    static UploadFailure of(std::exception_ptr error);

    bool isPassing() const;                 // it may well succeed later
    bool isStorageFull() const;
    bool isVoiceRefusal() const;            // the other side takes no voice messages

    Kind kind = Other;
    QString text;
    std::optional<int> status;
    QString code;                           // the service's own word for its reason
};
