// make-models.mjs FOLDER: writes the built-in avatars there, as VRM 1.0 files.
import { writeFileSync } from 'node:fs'
import { Shape, linear, minus } from './Shape.mjs'
import { face, poses } from './face.mjs'
import { hair } from './hair.mjs'
import { looks } from './looks.mjs'
import { middle, skull } from './skull.mjs'

const { sin, cos, max, min, PI } = Math

function build(look) {
  const gltf = { asset: { version: '2.0' }, scene: 0, scenes: [{ nodes: [0] }], nodes: [], meshes: [], materials: [], accessors: [], bufferViews: [],
    extensionsUsed: ['VRMC_vrm', 'VRMC_materials_mtoon', 'KHR_materials_unlit'] }
  const chunks = []; let size = 0
  const store = (rows, isIndex) => {
    const data = Buffer.from((isIndex ? Uint32Array : Float32Array).from(rows.flat()).buffer)
    const extreme = pick => [0, 1, 2].map(k => Math.fround(pick(...rows.map(r => r[k]))))
    gltf.bufferViews.push({ buffer: 0, byteOffset: size, byteLength: data.length }); chunks.push(data); size += data.length
    return gltf.accessors.push({ bufferView: gltf.bufferViews.length - 1, count: rows.length,
      ...(isIndex ? { componentType: 5125, type: 'SCALAR' } : { componentType: 5126, type: 'VEC3', min: extreme(min), max: extreme(max) }) }) - 1
  }
  const node = (parent, fields) => { const n = gltf.nodes.push(fields) - 1; if (parent != null) (gltf.nodes[parent].children ??= []).push(n); return n }
  const humanBones = {}, bone = (name, parent, ...translation) => humanBones[name] = { node: node(humanBones[parent]?.node, { name, translation }) }
  bone('hips', null, 0, 0.5, 0); bone('spine', 'hips', 0, 0.08, 0); bone('neck', 'spine', 0, 0.2, 0); bone('head', 'neck', 0, 0.015, 0)
  for (const [s, x] of [['left', 1], ['right', -1]]) {
    bone(s + 'UpperArm', 'spine', x * 0.088, 0.13, 0.036); bone(s + 'LowerArm', s + 'UpperArm', x * 0.11, 0, 0); bone(s + 'Hand', s + 'LowerArm', x * 0.1, 0, 0)
    bone(s + 'UpperLeg', 'hips', x * 0.05, -0.03, 0); bone(s + 'LowerLeg', s + 'UpperLeg', 0, -0.22, 0); bone(s + 'Foot', s + 'LowerLeg', 0, -0.22, 0)
  }
  const toon = ([lit, shade], shift = 0.1) => gltf.materials.push({ pbrMetallicRoughness: { baseColorFactor: [...linear(lit), 1] }, extensions: { VRMC_materials_mtoon: {
    specVersion: '1.0', shadeColorFactor: linear(shade), shadingToonyFactor: 0.8, shadingShiftFactor: shift,
    outlineWidthMode: 'worldCoordinates', outlineWidthFactor: 0.0016, outlineColorFactor: linear(look.line) } } }) - 1
  const skin = toon(look.skin, 0.45), locks = toon(look.hair, -0.35), coat = toon(look.coat, 0), trim = toon(look.trim, -0.1)
  const ink = gltf.materials.push({ doubleSided: true, extensions: { KHR_materials_unlit: {} } }) - 1
  const put = (on, shape, material, targets) => node(humanBones[on].node, { mesh: gltf.meshes.push({ primitives: [{ material, targets, indices: store(shape.indices, true),
    attributes: { POSITION: store(shape.points), ...(shape.colours.length ? { COLOR_0: store(shape.colours) } : { NORMAL: store(shape.normals) }) } }] }) - 1 })

  put('head', new Shape().add(32, 28, skull).ball([0, -0.02, -0.005], [0.026, 0.05, 0.026], 10), skin)
  const { shape, shine } = hair(look)
  put('head', shape, locks)
  put('head', shine, ink)
  put('spine', new Shape().ball([0, 0.04, 0], [0.09, 0.165, 0.056], 24).ball([0, 0.135, 0], [0.108, 0.055, 0.05], 24), coat)
  put('spine', new Shape().add(20, 8, (u, v) => { const r = 0.042 + 0.018 * sin(v * 2 * PI)
    return [r * sin(u * 2 * PI), 0.19 + 0.016 * cos(v * 2 * PI) - 0.008 * cos(u * 2 * PI), r * cos(u * 2 * PI)] })
    .ball([0.03, 0.172, 0.058], [0.016, 0.015, 0.012], 10).ball([0.038, 0.13, 0.062], [0.017, 0.042, 0.008], 10), trim)
  for (const [s, x] of [['left', 1], ['right', -1]]) {
    put(s + 'UpperArm', new Shape().ball([x * 0.05, 0, 0], [0.08, 0.032, 0.032], 18), coat)
    put(s + 'LowerArm', new Shape().ball([x * 0.04, 0, 0], [0.065, 0.028, 0.028], 18), coat)
    put(s + 'Hand', new Shape().ball([x * 0.015, 0, 0], [0.028, 0.022, 0.024]), skin)
  }
  const rest = face(look)
  const drawn = put('head', rest, ink, Object.values(poses).map(pose => ({ POSITION: store(face(look, pose).points.map((p, i) => minus(p, rest.points[i]))) })))
  const range = { inputMaxValue: 25, outputScale: 1 }
  gltf.extensions = { VRMC_vrm: { specVersion: '1.0', humanoid: { humanBones },
    meta: { name: look.name, authors: ['The Brillhaven project'], licenseUrl: 'https://vrm.dev/licenses/1.0/' },
    lookAt: { type: 'expression', offsetFromHeadBone: [0, middle - 0.02, 0.05], rangeMapHorizontalInner: range, rangeMapHorizontalOuter: range, rangeMapVerticalDown: range, rangeMapVerticalUp: range },
    expressions: { preset: Object.fromEntries(Object.entries(poses).map(([name, pose], index) => [name, { morphTargetBinds: [{ node: drawn, index, weight: 1 }],
      ...(pose.shut === 1 && { overrideLookAt: 'blend' }), ...(pose.smile && { overrideBlink: 'blend' }) }])) } } }
  gltf.buffers = [{ byteLength: size }]
  const text = JSON.stringify(gltf), json = Buffer.from(text.padEnd(Math.ceil(text.length / 4) * 4))
  const words = (...values) => Buffer.from(Uint32Array.from(values).buffer)
  return Buffer.concat([words(0x46546c67, 2, 28 + json.length + size, json.length, 0x4e4f534a), json, words(size, 0x004e4942), ...chunks])
}

for (const [id, look] of Object.entries(looks)) writeFileSync(`${process.argv[2]}/${id}.vrm`, build(look))
