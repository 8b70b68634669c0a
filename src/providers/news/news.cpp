#include "news.h"

#include "platform/folders.h"
#include "post_copier.h"
#include "providers/session_providers.h"
#include "services/news/news_service.h"

News::News(SessionProviders &all)
    : service(all.own<NewsService>(all.api)), copier(all.own<PostCopier>(all.chat, all.downloads, all.folders.temporary))
{
}
