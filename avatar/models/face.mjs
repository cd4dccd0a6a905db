import { Shape, blend, linear, mix } from './Shape.mjs'
import { onFace } from './skull.mjs'

const { sin, cos, sqrt, max, min, PI } = Math

// The face's drawing for one pose; a morph target is the difference of two drawings.
export function face(look, pose = {}) {
  const { shut = 0, smile = 0, wide = 0, gazeX = 0, gazeY = 0, open = 0, width = 1, grin = 1, brow = 0, worry = 0 } = pose
  const shape = new Shape, flat = hex => () => linear(hex)
  const disc = (place, layer, colour) => shape.add(20, 3, (u, v) => onFace(...place(v * sin(u * 2 * PI), -v * cos(u * 2 * PI)), layer), colour)
  const band = (place, layer, colour) => shape.add(16, 2, (u, v) => onFace(...place(2 * u - 1, 1 - 2 * v), layer), colour)
  for (const side of [-1, 1]) {
    const cx = side * 0.05, cy = -0.02, w = 0.027, h = 0.028 * look.eye * (1 + 0.18 * wide)
    const arc = s => max(0, 1 - s * s), closed = s => smile ? -0.006 + 0.014 * arc(s) : -0.004 - 0.009 * arc(s)
    const top = s => h * 0.86 * arc(s) ** 0.42, bottom = s => -h * arc(s) ** 0.4
    const eye = (x, y) => { const s = x / w; return [cx + x, cy + mix(min(max(y, bottom(s)), top(s)), closed(s), shut)] }
    const inEye = (x, y, a, b, follow = 1) => (p, q) => eye(x - side * 0.0015 + follow * gazeX * 0.0065 + p * a, y + follow * gazeY * 0.005 + q * b)
    band((s, t) => eye(s * w, t * h * 2), 0, (u, v) => blend(linear(0xcfd0e6), linear(0xffffff), min(1, v * 2)))
    disc(inEye(0, -0.001, 0.0192, 0.0262 * look.eye), 1, flat(look.line))
    disc(inEye(0, -0.001, 0.0174, 0.0244 * look.eye), 2, (u, v) => blend(linear(look.iris[0]), linear(look.iris[1]), (0.5 + 0.5 * v * cos(u * 2 * PI)) ** 2))
    disc(inEye(0, 0.001, 0.008, 0.012 * look.eye), 3, flat(0x1c1420))
    disc(inEye(-0.007, 0.010 * look.eye, 0.006, 0.0064, 0.7), 4, flat(0xffffff))
    disc(inEye(0.008, -0.012 * look.eye, 0.0028, 0.0028, 0.7), 4, flat(0xffffff))
    band((s, t) => [cx + s * w * 1.1, cy + mix(top(s), closed(s), shut) + t * 0.0034 * (arc(s) ** 0.3 + 0.35 * max(0, s * side))], 5, flat(0x2a1c26))
    band((s, t) => [cx + s * 0.019, 0.022 + 0.004 * arc(s) + brow * 0.008 - worry * s * side * 0.006 + t * 0.0019 * arc(s) ** 0.4], 1, flat(look.line))
    disc((p, q) => [side * 0.069 + p * 0.016, -0.058 + q * 0.008], -1, (u, v) => blend(linear(look.blush), linear(look.skin[0]), v * v))
  }
  disc((p, q) => [p * 0.0028, -0.05 + q * 0.0018], 0, flat(look.skin[1]))
  const lips = (s, t) => { const round = sqrt(max(0, 1 - s * s))
    return [s * 0.016 * width, -0.073 + grin * 0.005 * s * s + round * (t * 0.0015 + open * (t * 0.011 - 0.005))] }
  band(lips, 0, flat(0x7a2a38))
  band((s, t) => lips(s * 0.7, -0.55 + 0.35 * t * sqrt(1 - s * s)), 1, flat(0xd9626e))
  return shape
}

export const poses = {
  blink: { shut: 1 }, aa: { open: 1 }, ih: { open: 0.35, width: 1.2 }, ou: { open: 0.5, width: 0.5, grin: 0 },
  ee: { open: 0.55, width: 1.25 }, oh: { open: 0.9, width: 0.7, grin: 0 },
  happy: { shut: 1, smile: 1, open: 0.7, width: 1.25, grin: 1.6, brow: 0.4 }, sad: { grin: -0.9, worry: 1, shut: 0.15 },
  surprised: { wide: 1, brow: 1, open: 0.8, width: 0.6, grin: 0 },
  lookLeft: { gazeX: 1 }, lookRight: { gazeX: -1 }, lookUp: { gazeY: 1 }, lookDown: { gazeY: -1 },
}
