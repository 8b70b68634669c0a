#include "config/api_config.h"

#include <QTest>

class ApiConfigTest : public QObject
{
Q_OBJECT

private:
    static ApiConfig read(std::initializer_list<std::pair<const char *, const char *>> variables)
    {
        QProcessEnvironment environment;
        for (const auto &[name, value] : variables)
            environment.insert(name, value);
        return ApiConfig::fromEnvironment(environment);
    }

private slots:
    void oneVariableAimsEverything()
    {
        const ApiConfig config = read({{"KOLTA_SERVICE", "http://127.0.0.1:8080/"}});
        QCOMPARE(config.baseUrl, "http://127.0.0.1:8080/api");
        QCOMPARE(config.storageUrl, "http://127.0.0.1:8080/media");
        QCOMPARE(config.stickerUrl, "http://127.0.0.1:8080/storage");
        QCOMPARE(config.socketUrl, "ws://127.0.0.1:8080/app");
        QCOMPARE(config.updateFeedUrl, "http://127.0.0.1:8080/versions.json");
        QCOMPARE(config.termsUrl, "http://127.0.0.1:8080/terms");
        QCOMPARE(config.publicDomain, "127.0.0.1:8080");
    }

    void singleVariablesWin()
    {
        const ApiConfig config = read({{"KOLTA_SERVICE", "chat.example"},
                                       {"KOLTA_SOCKET_URL", "wss://socket.example/app/"},
                                       {"KOLTA_WEB_URL", "https://www.example"},
                                       {"KOLTA_MEDIA_URL", " "}});
        QCOMPARE(config.baseUrl, "https://chat.example/api");
        QCOMPARE(config.storageUrl, "https://chat.example/media");
        QCOMPARE(config.socketUrl, "wss://socket.example/app");
        QCOMPARE(config.updateFeedUrl, "https://www.example/versions.json");
        QCOMPARE(config.publicDomain, "www.example");
    }

    void withoutVariables()
    {
        const ApiConfig config = read({});
        QVERIFY(config.serviceOrigin.endsWith(".example"));
        QVERIFY(config.socketUrl.startsWith("wss://"));
        QVERIFY(config.pushApiKey.isEmpty());
    }

    void paths()
    {
        const ApiConfig &config = ApiConfig::current();
        QCOMPARE(ApiConfig::mediaAddress("a/1.jpg"), config.storageUrl + "/a/1.jpg");
        QCOMPARE(ApiConfig::stickerAddress("http://x.example/1.webp"), "http://x.example/1.webp");
        QCOMPARE(ApiConfig::storyAddress("/media/s.mp4"), config.serviceOrigin + "/media/s.mp4");
        QCOMPARE(ApiConfig::storyAddress("s.mp4"), config.storageUrl + "/s.mp4");
        QVERIFY(ApiConfig::mediaAddress("").isEmpty() && ApiConfig::storyAddress("").isEmpty());
    }
};

QTEST_GUILESS_MAIN(ApiConfigTest)
#include "api_config_test.moc"
