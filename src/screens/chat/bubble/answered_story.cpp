#include "answered_story.h"

#include "texts/interface_text.h"
#include "utils/json.h"

std::optional<AnsweredStory> AnsweredStory::of(const Message &message)
{
    const auto story = message.meta ? json::object(message.meta->value(u"story_reply")) : std::nullopt;
    if (!story)
        return std::nullopt;
    QString label = json::text(story->value(u"caption"));
    if (label.isEmpty())
        label = json::text(story->value(u"media_type")) == u"image" ? fixedText<"answeredPhotoStory">() : fixedText<"answeredVideoStory">();
    return AnsweredStory{json::strictInt(story->value(u"story_id")).value_or(0), json::strictInt(story->value(u"author_id")).value_or(0), label};
}
