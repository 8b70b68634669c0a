#pragma once

#include <QLibrary>

#include <curl/curl.h>

// The library of that name. It brings eighteen others, which would take a twentieth of each start: all are read when one of its
// functions is first needed.
struct Curl
{
    static const Curl &read()
    {
        static const Curl curl;
        return curl;
    }

    struct Place
    {
        QFunctionPointer address;
        template<typename Function> operator Function *() const { return reinterpret_cast<Function *>(address); }
    };
    QLibrary file{QStringLiteral("curl"), 4};

#define CURL_FUNCTION(name) decltype(&::curl_##name) const name = Place{file.resolve("curl_" #name)}
    CURL_FUNCTION(version_info);
    CURL_FUNCTION(slist_append);
    CURL_FUNCTION(slist_free_all);
    CURL_FUNCTION(easy_init);
    CURL_FUNCTION(easy_setopt);
    CURL_FUNCTION(easy_getinfo);
    CURL_FUNCTION(easy_nextheader);
    CURL_FUNCTION(easy_strerror);
    CURL_FUNCTION(easy_cleanup);
    CURL_FUNCTION(multi_init);
    CURL_FUNCTION(multi_setopt);
    CURL_FUNCTION(multi_add_handle);
    CURL_FUNCTION(multi_socket_action);
    CURL_FUNCTION(multi_info_read);
    CURL_FUNCTION(multi_remove_handle);
    CURL_FUNCTION(multi_cleanup);
#undef CURL_FUNCTION
};
