import { Shape, linear, mix } from './Shape.mjs'
import { R, middle } from './skull.mjs'

const { sin, cos, min, PI } = Math

// The hair, and the light that it catches: a patch on each lock of the fringe.
export function hair(look) {
  const shape = new Shape, shine = new Shape
  // A place around the skull; below the equator hair hangs, and curls in a little.
  const around = (turn, down, lift) => { const r = down < PI / 2 ? sin(down) : 1 - 0.2 * (down - PI / 2) ** 2
    const y = down < PI / 2 ? cos(down) : PI / 2 - down
    return [(R[0] + lift) * r * sin(turn), middle + (R[1] + lift) * y, (R[2] + lift) * r * cos(turn)] }
  const lock = (turn, end, width, sweep, lift = 0.014, flick = 0) => {
    const at = (u, v) => { const fat = (1 - v ** 4) * min(1, 0.4 + 3 * v)
      return around(turn + sweep * v * v + width * fat * sin(u * 2 * PI), mix(0.06, end, v), lift + flick * v ** 5 + 0.008 * fat * cos(u * 2 * PI)) }
    shape.add(8, 16, at)
    return at
  }
  shape.add(36, 8, (u, v) => around(u * 2 * PI, v * 0.95, 0.008))
  shape.add(20, 10, (u, v) => around(mix(1.35, 2 * PI - 1.35, u), v * (look.length - 0.45), 0.007))
  shape.add(20, 10, (u, v) => around(mix(2 * PI - 1.35, 1.35, u), v * (look.length - 0.45), 0.004)) // the inside
  ;[1.62, 1.4, 1.42, 1.58, 1.4, 1.42, 1.64].forEach((end, i) => {
    const at = lock((i - 3) * 0.31 - look.sweep / 2, end - (look.spikes ? 0.07 : 0), 0.23, look.sweep + (i - 3) * 0.02, 0.012 + 0.003 * (i % 2))
    shine.add(8, 1, (u, v) => { const s = 2 * u - 1
      const [x, y, z] = at(0.16 * s, 0.47 + 0.03 * (i % 2) - 0.05 * s * s + (v - 0.5) * 0.11 * (1 - s ** 4))
      return [x * 1.01, y, z * 1.01] }, () => linear(look.gleam))
  })
  for (const side of [-1, 1]) lock(side * 1.2, look.length + 0.02, 0.2, -side * 0.16, 0.017)
  for (let i = 0; i < 9; i++) lock(1.5 + i * (2 * PI - 3) / 8, look.length - 0.08 * (i % 2), 0.3, 0, 0.016, look.spikes ? 0.022 : 0.004)
  if (look.buns) for (const side of [-1, 1]) shape.ball([side * 0.105, middle + 0.104, -0.01], [0.04, 0.04, 0.04], 24)
  if (look.spikes) for (const [turn, end] of [[-1.5, 1.25], [1.5, 1.2], [-1.7, 0.85], [1.7, 0.8], [-0.9, 0.5]]) lock(turn, end, 0.4, 0.1, 0.016, 0.022)
  return { shape, shine }
}
