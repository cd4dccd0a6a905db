import { AmbientLight, DirectionalLight, Group, PerspectiveCamera, Scene, WebGLRenderer } from 'three'

const viewAngle = 16
// How many heads fit into the picture's height at zoom 1.
const headsInCircle = 1.9, headsInCard = 2.4

// Light, camera and canvas. Throws where there is no WebGL.
export class Stage {
  constructor(canvas) {
    // Twice the pixels look smoother than antialiasing, and cost less without a graphics card. A fine screen has them anyway.
    this.renderer = new WebGLRenderer({ canvas, alpha: true, antialias: devicePixelRatio > 1, powerPreference: 'low-power' })
    this.camera = new PerspectiveCamera(viewAngle)
    this.turntable = new Group()
    const sun = new DirectionalLight(0xffffff, 0.85 * Math.PI)
    sun.position.set(-0.4, 0.55, 1)
    this.scene = new Scene().add(this.turntable, sun, new AmbientLight(0xffffff, 0.15 * Math.PI))
  }

  // Without a graphics card, the first picture may take seconds after it was ordered.
  awaitPicture() {
    const gl = this.renderer.getContext()
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4))
  }

  show(model) {
    this.model = model
    model.scene.position.copy(model.headCentre).negate()
    this.turntable.clear().add(model.scene)
    this.renderer.compile(this.scene, this.camera)
  }

  clear() {
    this.model = undefined
    this.turntable.clear()
  }

  draw(pose, framing, width, height) {
    const { renderer, camera, model } = this
    if (renderer.domElement.width !== width || renderer.domElement.height !== height)
      renderer.setSize(width, height, false)
    model.take(pose)
    this.turntable.rotation.set(framing.pitch, framing.yaw, framing.roll)
    this.turntable.position.y = pose.lift * model.headHeight

    const span = model.headHeight * (framing.compact ? headsInCircle : headsInCard) / framing.zoom
    const distance = span / 2 / Math.tan(viewAngle * Math.PI / 360)
    const shoulders = framing.compact ? 0.01 : 0.05
    camera.position.set(-framing.offsetX * span / 2, -(framing.offsetY / 2 + shoulders) * span, distance)
    Object.assign(camera, { aspect: width / height, near: distance / 4, far: distance * 4 })
    camera.updateProjectionMatrix()
    renderer.render(this.scene, camera)
  }
}
