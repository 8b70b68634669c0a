/*
 * Serves web page previews and records the answers to questions from official accounts. A preview
 * is looked up first in m_previews, where setPreview() puts prepared ones; when none is found, one
 * is made up from the host name and kept there. An answer is matched by its link in the text of a
 * message and marked in that message's meta, so it counts once.
 */
#include "links.h"

#include "files.h"
#include "service/samples/picture.h"

#include <QUrl>

namespace standin {

Links::Links(World &world)
    : m_world(world)
{
    world.router.add("GET", "/link-preview", [this](const Call &call) { return preview(call); });
    world.router.add("POST", "/l/{token}/{action}", [this](const Call &call) { return answerOfficial(call); });
}

Answer Links::preview(const Call &call)
{
    const QUrl address(call.query("url"));
    if (m_previews.contains(address.toString()))
        return m_previews[address.toString()];
    // Without a host, as in "abc", the reply is an empty object and nothing is kept.
    if (address.host().isEmpty())
        return QJsonObject();
    const QString picture = QString("/media/previews/%1.png").arg(qHash(address.host()) % 1000);
    m_world.files->put(picture, standin::picture(qHash(address.host()) % 1000, 600, 320), "image/png");
    return m_previews[address.toString()] = {{"url", address.toString()}, {"title", "Страница сайта " + address.host()},
        {"description", "Короткое описание страницы, как его даёт сам сайт."}, {"site_name", address.host()},
        {"image_url", m_world.address(picture)}, {"image_width", 600}, {"image_height", 320}, {"type", "website"}};
}

Answer Links::answerOfficial(const Call &call)
{
    const QString link = "/l/" + call.steps["token"] + '/' + call.steps["action"];
    for (auto &[id, chat] : m_world.chats) {
        if (!chat.member(call.me))
            continue;
        for (auto &[number, message] : chat.messages) {
            // The same link in a message from an ordinary user is passed over.
            if (!message.text.contains(link) || !m_world.user(message.user).isOfficial)
                continue;
            if (message.meta.contains("answered"))
                throw Refusal(410, "На этот вопрос уже ответили");
            message.meta["answered"] = call.steps["action"];
            return {};
        }
    }
    throw Refusal(404, "Not found");
}

}
