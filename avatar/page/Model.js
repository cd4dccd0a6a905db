import { Box3, Vector3 } from 'three'
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js'
import { VRMLoaderPlugin, VRMUtils } from '@pixiv/three-vrm'

const expressions = ['blink', 'aa', 'ih', 'ou', 'ee', 'oh', 'happy', 'sad', 'surprised']

export const isImported = id => id.startsWith('user-')

// fetch() refuses our scheme.
const read = address => new Promise((resolve, reject) => {
  const request = Object.assign(new XMLHttpRequest(), { responseType: 'arraybuffer', onerror: reject })
  request.onload = () => resolve(request.response)
  request.open('GET', address)
  request.send()
})

// The highest point of what moves with a bone. A staff or wings may rise above the head, but hang elsewhere.
function topOf(bone, scene) {
  const hanging = new Set()
  bone.traverse(part => hanging.add(part))
  const point = new Vector3()
  let top = -Infinity
  scene.traverse(mesh => {
    if (!mesh.isSkinnedMesh) {
      if (mesh.isMesh && hanging.has(mesh))
        top = Math.max(top, new Box3().setFromObject(mesh).max.y)
      return
    }
    const { position, skinIndex, skinWeight } = mesh.geometry.attributes
    const follows = mesh.skeleton.bones.map(each => hanging.has(each))
    for (let vertex = 0; vertex < position.count; ++vertex) {
      let weight = 0
      for (let part = 0; part < 4; ++part)
        weight += follows[skinIndex.getComponent(vertex, part)] ? skinWeight.getComponent(vertex, part) : 0
      if (weight > 0.5)
        top = Math.max(top, mesh.getVertexPosition(vertex, point).applyMatrix4(mesh.matrixWorld).y)
    }
  })
  return top
}

// A loaded avatar that can take a pose.
export class Model {
  static async load(id) {
    const bytes = await read(isImported(id) ? `user-avatars/${id.slice('user-'.length)}.vrm` : `${id}.vrm`)
    const loader = new GLTFLoader().register(parser => new VRMLoaderPlugin(parser))
    return new Model((await loader.parseAsync(bytes, '')).userData.vrm)
  }

  constructor(vrm) {
    this.vrm = vrm
    this.scene = vrm.scene
    VRMUtils.rotateVRM0(vrm)
    this.mirror = vrm.meta.metaVersion === '0' ? -1 : 1 // the old version's models face the other way
    this.scene.traverse(part => { part.frustumCulled = false })
    this.scene.updateMatrixWorld(true)

    const head = vrm.humanoid.getRawBoneNode('head')
    const neck = head.getWorldPosition(new Vector3())
    this.headHeight = topOf(head, this.scene) - neck.y
    if (!(this.headHeight > 0))
      throw new Error('nothing to see above the neck')
    this.headCentre = neck.add(new Vector3(0, 0.44 * this.headHeight, 0))
  }

  take(pose) {
    const { vrm } = this
    const turn = (bone, x, y, z) => vrm.humanoid.getNormalizedBoneNode(bone)?.rotation.set(this.mirror * x, y, this.mirror * z)
    turn('spine', 0, 0.25 * pose.yaw, 0.2 * pose.roll)
    turn('neck', 0.3 * pose.pitch, 0.2 * pose.yaw, 0.3 * pose.roll)
    turn('head', 0.7 * pose.pitch, 0.55 * pose.yaw, 0.5 * pose.roll)
    // Arms come stretched out.
    for (const [side, sign, raised] of [['left', 1, pose.leftArm], ['right', -1, pose.rightArm]]) {
      turn(`${side}UpperArm`, 0, -sign * 1.1 * raised, sign * (1.6 * raised - 1.25))
      turn(`${side}LowerArm`, 0, 0, sign * raised * (1.05 + pose.wave))
    }
    for (const name of expressions)
      vrm.expressionManager?.setValue(name, pose[name])
    if (vrm.lookAt) {
      vrm.lookAt.yaw = 25 * pose.gazeX
      vrm.lookAt.pitch = 25 * pose.gazeY // it knows by itself which way the model faces
    }
    // No springs: they would want frames of their own until the hair has come to rest.
    vrm.humanoid.update()
    vrm.lookAt?.update(0)
    vrm.expressionManager?.update()
    vrm.nodeConstraintManager?.update()
    vrm.materials?.forEach(material => material.update?.(0))
  }

  dispose() {
    VRMUtils.deepDispose(this.scene)
  }
}
