/*
 * Fills in the first user's account once users and contacts exist: a birth date, two further
 * devices last active 2 and 75 hours ago, two blocked strangers, and the last contact hidden from
 * the stories. The first user must have at least one contact.
 */
#include "sample_account.h"

#include "service/domains/accounts.h"
#include "service/domains/contacts.h"

namespace standin {

void addSampleAccountDetails(Service &service)
{
    const auto [anna, unwanted] = service.with([](World &world) {
        const Id anna = world.users.begin()->first;
        world.user(anna).birthDate = "1991-03-05";
        const QDateTime now = QDateTime::currentDateTimeUtc();
        const auto signIn = [&](const char *platform, const char *name, const char *system, int hoursAgo) {
            const QJsonObject device{{"platform", platform}, {"device_name", name}, {"os_version", system}, {"app_version", "2.14.3"}};
            world.accounts->open(anna, device).lastActiveAt = now.addSecs(-3600 * hoursAgo);
        };
        signIn("android", "Pixel 8", "Android 15", 2);
        signIn("web", "", "", 75);
        for (const char *name : {"Выгодные кредиты", "Crypto Kevin"})
            world.contacts->setBlocked(anna, world.accounts->add(name, {}, {}).id, true);
        return std::pair(anna, world.contacts->of(anna).last());
    });
    // Goes through a request, as a client would, with the ids brought out of the block above.
    service.call(anna, "POST", "/stories/hidden-from", {{"user_id", unwanted}});
}

}
