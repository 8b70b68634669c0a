#pragma once

#include "kit/test_account.h"
#include "providers/session_providers.h"
#include "services/media/app_cache_manager.h"
#include "utils/file_logger.h"

// The state that screens show, over a test's account and its machine. The account stays open as long.
class TestProviders
{
public:
    explicit TestProviders(TestAccount &account)
        : media(account.folders),
          all({account.machine.machine, account.preferences, account.accounts, media, log, *account.engine, [](bool) {}})
    {
    }

    AppCacheManager media;
    FileLogger log;
    SessionProviders all;
};
