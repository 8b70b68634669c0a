#include "program.h"

#include "screens/media/media_image_provider.h"

extern void qml_register_types_Kolta_Screens();
[[gnu::used]] static void (*const module)() = qml_register_types_Kolta_Screens;      // or the linker drops the module

Program::Program(Machine machine)
    : m_machine(std::move(machine)), m_preferences(m_machine.folders.support + QStringLiteral("/preferences.json")),
      m_mediaCache(m_machine.folders), m_mediaTools(m_machine.folders),
      m_look(m_preferences, *m_machine.appearance),
      m_chatSettings(m_preferences, [this](bool isLite) { m_look.theme.setLite(isLite); }),
      m_linkOpener(*m_machine.opener)
{
    m_look.serve(m_engine);
    setEngineObject(m_engine, m_chatSettings);
    m_engine.addImageProvider(QStringLiteral("media"), new MediaImageProvider(m_mediaCache));
    setEngineObject(m_engine, *m_machine.clipboard);
    setEngineObject(m_engine, m_linkOpener);
}

void Program::openWindow()
{
    m_engine.load(QUrl(QStringLiteral("qrc:/qt/qml/Kolta/Screens/RootWindow.qml")));
    m_window = qobject_cast<QQuickWindow *>(m_engine.rootObjects().value(0));
    if (!m_window)
        qFatal("the window can't be built");
    m_look.watch(*m_window);
    m_window->show();
}
