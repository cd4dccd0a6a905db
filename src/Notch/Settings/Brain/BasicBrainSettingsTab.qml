import QtQuick
import Brillhaven

SettingsColumn {
    BasicBrainPage { id: page }

    SettingsCard {
        title: "Provider"

        SettingsChoiceList {
            items: page.providers
            selectedId: page.provider
            onSelected: id => page.selectProvider(id)
        }

        SettingsLoader {
            active: page.showsNimKey

            NimBrainInlineConfig {}
        }

        Repeater {
            model: page.keyServices

            ServiceKeyConfig {}
        }

        SettingsLoader {
            active: page.provider === "local"

            LocalServerFields {}
        }
    }

    SettingsLoader {
        active: page.asksOpenAI

        OpenAIKeyCard {}
    }

    SettingsCard {
        title: "Status"

        BrainStatusRow {
            text: page.statusText
            onCheckWanted: page.check()
        }

        SettingsStatusRow {
            visible: text !== ""
            dotColor: IslandPalette.accentLive
            text: page.otherServer

            SettingsTextButton {
                text: "Use it"
                verticalPadding: 2
                Accessible.description: page.otherServer
                onClicked: page.useOtherServer()
            }
        }
    }

    SettingsCard {
        title: "Mode"

        SettingsChoiceList {
            items: page.modes
            selectedId: page.mode
            onSelected: id => page.selectMode(id)
        }
    }

    SettingsLoader {
        active: !page.asksOpenAI

        OpenAIKeyCard {}
    }

    SettingsCard {
        title: "Quennet / Dravo"
        visible: page.quennetCaption !== "" // without the service's address, its key does nothing

        KeyStatusRow { key: App.brain.quennetKey }
        SettingsNote { text: "Continue works without a key. With a key, Dravo ranks the island stack." }

        KeyEntry {
            key: App.brain.quennetKey
            name: "Quennet API key"
            placeholder: name

            ClearKeyButton {
                key: App.brain.quennetKey
                Accessible.description: "Quennet API key"
            }
        }

        KeyMessage { key: App.brain.quennetKey }

        SettingsNote {
            text: page.quennetCaption
            size: 8
        }
    }

    SettingsCard {
        title: "Cursor cloud agents"

        KeyStatusRow { key: App.brain.cursorCloudKey }
        SettingsNote { text: "Usage meters use your Cursor app login. Listing cloud agents needs a user API key." }

        SettingsTextButton {
            text: "Get a Cursor API key"
            verticalPadding: 0
            onClicked: page.openCursorDashboard()
        }

        KeyEntry {
            key: App.brain.cursorCloudKey
            name: "Cursor user API key"
            placeholder: name

            ClearKeyButton {
                key: App.brain.cursorCloudKey
                Accessible.description: "Cursor user API key"
            }
        }

        KeyMessage { key: App.brain.cursorCloudKey }

        SettingsNote {
            text: "Keyring + ~/.brillhaven/cursor-cloud.env · GET api.cursor.com/v1/agents"
            size: 8
        }
    }
}
