import Brillhaven

/// The voice glow in the island's colours and the chosen style. It belongs behind an `IslandOutline` of the same shape.
IslandVoiceGlowBorder {
    style: App.presentation.voiceMeterStyle
    micLevel: SpeechLevelsStore.micLevel
    speechLevel: SpeechLevelsStore.lipSyncLevel
    userColor: IslandPalette.blue
    herColor: IslandPalette.peach
}
