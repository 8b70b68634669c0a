#include "conversation_stage.h"

using namespace std::chrono_literals;

class ConversationListTest : public QObject
{
    Q_OBJECT

private slots:
    void showsTheNewestMessages()
    {
        ConversationStage chat(600);
        QTRY_VERIFY(chat.shows(600));
        QTRY_VERIFY(chat.sees(600));
        QCOMPARE(chat.list->displayed().messages().size(), 500);
        chat.stage.driver.picture("conversation-list");
    }
};

QTEST_MAIN(ConversationListTest)
#include "conversation_list_test.moc"
#include "moc_conversation_stage.cpp"
