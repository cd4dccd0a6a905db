const { sin, cos, sqrt, abs, max, PI } = Math

export const R = [0.122, 0.118, 0.108], middle = 0.1
const girth = y => sqrt(max(0, 1 - abs(y / R[1]) ** (y < 0 ? 2.05 : 2)))
export const skull = (u, v) => { const y = R[1] * cos(v * PI); return [R[0] * girth(y) * sin(u * 2 * PI), y + middle, R[2] * girth(y) * cos(u * 2 * PI)] }
export const onFace = (x, y, layer) => [x, y + middle, R[2] * sqrt(max(0, girth(y) ** 2 - (x / R[0]) ** 2)) + 0.0012 + layer * 0.0005]
