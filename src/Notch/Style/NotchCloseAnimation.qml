import QtQuick
import Brillhaven

/// Moves like a spring with a response of 0.34 s and a damping of 0.92.
Motion {
    time: 340
    easing.type: Easing.BezierSpline
    easing.bezierCurve: [0.18, 0.07, 0.16, 0.97, 1, 1]
}
