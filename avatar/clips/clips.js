// Draws the frames of the video avatar, the stills and a sheet of every model's expressions, and sends them to serve.mjs.
import { Actor } from '../page/Actor.js'
import { Model } from '../page/Model.js'
import { Stage } from '../page/Stage.js'

const { abs, sin, PI } = Math
const seconds = 4, rate = 15, side = 320
const straight = { offsetX: 0, offsetY: 0, yaw: 0, pitch: 0, roll: 0 }
const head = { zoom: 1.38, compact: true }, portrait = { zoom: 1.35, offsetY: 0.08 } // as the settings have it at first
const canvas = document.createElement('canvas'), stage = new Stage(canvas)

function ground(width, height) {
  const picture = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', { willReadFrequently: true })
  picture.fillStyle = picture.createLinearGradient(0, 0, 0, height)
  picture.fillStyle.addColorStop(0, '#2c3550')
  picture.fillStyle.addColorStop(1, '#1b3a38')
  picture.fillRect(0, 0, width, height)
  return picture
}

const send = (name, picture) => fetch(name, { method: 'PUT', body: picture.canvas.toDataURL().split(',')[1] })

// What happens at each second of a loop, whose phase goes once round.
const loops = {
  standby: (actor, phase) => { actor.look = { nx: 0.3 * sin(phase), ny: 0.35 + 0.1 * sin(2 * phase) } },
  thinking: (actor, phase) => { actor.status = sin(phase) > -0.5 ? 'thinking' : 'tooling' },
  speaking: (actor, phase) => { actor.level = 0.02 + abs(sin(7 * phase)) * (0.5 + 0.3 * sin(3 * phase)) },
}

// What stands in for the 3D face while that is loading, or can't be drawn.
async function drawStills(id) {
  stage.show(await Model.load(id))
  const actor = new Actor()
  actor.advance(0, 9)
  for (const [name, framing, width, height] of [['head', head, 256, 256], ['portrait', portrait, 296, 316]]) {
    stage.draw(actor.pose, { ...straight, ...framing }, 2 * width, 2 * height)
    const still = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')
    still.beginPath()
    still.roundRect(0, 0, width, height, framing.compact ? width / 2 : 24)
    still.clip()
    still.drawImage(canvas, 0, 0, width, height)
    await send(`${id}-${name}.png`, still)
  }
}

async function drawClips() {
  stage.show(await Model.load('diduri'))
  for (const [name, act] of Object.entries(loops)) {
    const actor = new Actor()
    // The first round only brings the pose to where the loop ends.
    for (let frame = -seconds * rate; frame < seconds * rate; frame++) {
      if (frame === 0) {
        actor.stir(0)
        actor.speak('Hello, how are you doing today? All is well.', seconds, 0)
      }
      act(actor, 2 * PI * frame / rate / seconds)
      actor.advance(frame / rate, 1 / rate)
      if (frame < 0)
        continue
      stage.draw(actor.pose, { ...straight, ...head }, 2 * side, 2 * side)
      const picture = ground(side, side)
      picture.drawImage(canvas, 0, 0, side, side)
      await send(`${name}-${frame}.png`, picture)
    }
  }
}

const scenes = [
  () => {},
  ...['listening', 'thinking', 'tooling', 'error'].map(status => actor => { actor.status = status }),
  ...['waving', 'celebrate'].map(gesture => actor => actor.play(gesture, 0)),
  actor => actor.feel('surprised', 9, 0),
  actor => actor.stir(-1.15),
  ...[[-1, -1], [1, 1]].map(([nx, ny]) => actor => { actor.look = { nx, ny } }),
  ...[...'aoi'].map(vowel => actor => { actor.level = 0.7; actor.speak(vowel, 9, 0) }),
]

async function drawSheet() {
  const columns = 7, width = 222, height = 237, sheet = ground(columns * width, 4 * (height + 60))
  let place = 0
  for (const id of ['diduri', 'rud']) {
    stage.show(await Model.load(id))
    for (const prepare of scenes) {
      const actor = new Actor(), x = place % columns * width, y = Math.floor(place++ / columns) * (height + 60)
      prepare(actor)
      actor.advance(0.55, 1)
      stage.draw(actor.pose, { ...straight, ...portrait }, 2 * width, 2 * height)
      sheet.drawImage(canvas, x, y, width, height)
      stage.draw(actor.pose, { ...straight, ...head }, 100, 100)
      sheet.save()
      sheet.clip(new Path2D(`M${x + 85} ${y + height + 30} a25 25 0 0 1 50 0 a25 25 0 0 1 -50 0`))
      sheet.fillStyle = '#111'
      sheet.fillRect(x, y, width, height + 60)
      sheet.drawImage(canvas, x + 85, y + height + 5, 50, 50)
      sheet.restore()
    }
  }
  await send('sheet.png', sheet)
}

drawSheet().then(() => drawStills('diduri')).then(() => drawStills('rud')).then(drawClips).catch(console.error).finally(() => fetch('end'))
