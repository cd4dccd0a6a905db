// Surfaces, and the little geometry that they need. Metres, y up; a face looks along +z.
const { sin, cos, max, min, PI } = Math
export const mix = (a, b, t) => a + (b - a) * t
export const linear = hex => [16, 8, 0].map(s => (((hex >> s) & 255) / 255) ** 2.2)
export const blend = (a, b, t) => a.map((v, i) => mix(v, b[i], t))
export const minus = (a, b) => a.map((v, i) => v - b[i])
const cross = (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]]
const unit = a => { const l = Math.hypot(...a) || 1; return a.map(v => v / l) }

// A surface is a function of (u, v) in [0, 1], sampled on a grid.
export class Shape {
  points = []; normals = []; colours = []; indices = []
  add(columns, rows, at, colour) {
    const first = this.points.length, e = 1e-3
    for (let j = 0; j <= rows; j++) for (let i = 0; i <= columns; i++) {
      const u = i / columns, v = j / rows, w = min(max(v, 2 * e), 1 - 2 * e)
      this.points.push(at(u, v))
      if (colour) this.colours.push(colour(u, v))
      else this.normals.push(unit(cross(minus(at(u, w + e), at(u, w - e)), minus(at(u + e, w), at(u - e, w)))))
      const k = first + j * (columns + 1) + i
      if (i < columns && j < rows) this.indices.push(k, k + columns + 1, k + 1, k + 1, k + columns + 1, k + columns + 2)
    }
    return this
  }
  ball([x, y, z], [a, b, c], n = 14) {
    return this.add(n, n, (u, v) => [x + a * sin(v * PI) * sin(u * 2 * PI), y + b * cos(v * PI), z + c * sin(v * PI) * cos(u * 2 * PI)])
  }
}
