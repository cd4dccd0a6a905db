import QtQuick
import Brillhaven

/// Processor, memory and disk, as percentages or as small meters.
Row {
    id: pills

    required property bool showsMeters

    spacing: 10

    FooterReadouts {
        id: readouts

        isShown: pills.visible
    }

    ResourcePill {
        objectName: "processorPill"
        readout: readouts.processor
        isMeter: pills.showsMeters
    }

    ResourcePill {
        objectName: "memoryPill"
        readout: readouts.memory
        isMeter: pills.showsMeters
    }

    ResourcePill {
        readout: readouts.disk
        isMeter: pills.showsMeters
    }
}
