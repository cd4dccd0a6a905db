import QtQuick
import Brillhaven

Motion {
    time: 400
    easing.type: Easing.BezierSpline
    easing.bezierCurve: [0.25, 0.08, 0.25, 1, 1, 1]
}
