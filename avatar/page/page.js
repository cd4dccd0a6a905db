// The functions by which the program drives the face. It draws only while something changes: a frame costs some ten
// milliseconds without a graphics card. It answers through its title.
import { Actor } from './Actor.js'
import { Model, isImported } from './Model.js'
import { Stage } from './Stage.js'

const builtIn = ['diduri', 'rud']
const frameTime = 1 / 30
const clock = () => performance.now() / 1000

const canvas = document.querySelector('canvas')
const actor = new Actor()
const models = new Map() // promises, by id
let stage, wantedModel, shownModel, framing, timer, dueAt = Infinity, drawnAt = -Infinity, drawn, isNew = false

const isRunning = () => !window.__brillhavenSuspended && stage.model

function frame() {
  dueAt = Infinity
  if (!isRunning())
    return
  const now = clock()
  const pause = actor.advance(now, Math.min(now - drawnAt, 1.5 * frameTime))
  const size = [innerWidth, innerHeight].map(side => Math.round(side * Math.max(2, devicePixelRatio)))
  const picture = JSON.stringify([actor.pose, framing, size])
  if ((isNew || picture !== drawn) && size[0] && size[1]) {
    canvas.className = framing.compact ? 'compact' : ''
    stage.draw(actor.pose, framing, ...size)
    if (isNew) {
      stage.awaitPicture()
      tellOnceSeen(`showing ${shownModel}`)
    }
    drawn = picture
    isNew = false
  }
  drawnAt = now
  if (pause < Infinity)
    drawIn(pause)
}

// The second animation frame begins only after the first picture has left for the screen.
function tellOnceSeen(title) {
  requestAnimationFrame(() => requestAnimationFrame(() => { document.title = title }))
}

function drawIn(seconds) {
  const due = Math.max(clock() + seconds, drawnAt + frameTime)
  if (due >= dueAt || !isRunning())
    return
  clearTimeout(timer)
  dueAt = due
  timer = setTimeout(frame, 1000 * (due - clock()))
}

function load(id) {
  if (!models.has(id))
    models.set(id, Model.load(id))
  return models.get(id)
}

// Each may hold a hundred megabytes.
function dropImported(kept) {
  for (const [id, model] of models) {
    if (isImported(id) && id !== kept) {
      models.delete(id)
      model.then(loaded => loaded.dispose(), () => {})
    }
  }
}

async function show(id) {
  wantedModel = id
  try {
    const model = await load(id)
    if (id !== wantedModel)
      return
    const greets = stage.model || framing.compact
    stage.show(model)
    shownModel = id
    dropImported(id)
    if (greets && !actor.gesture)
      actor.play('hello', clock())
    isNew = true
    drawIn(0)
  } catch {
    models.delete(id)
    if (id === wantedModel)
      document.title = 'no-model'
  }
}

const calls = {
  SetState(state) {
    calls.SetFraming(state)
    actor.setState(state, clock(), isRunning())
    if (state.intern !== wantedModel)
      show(state.intern)
  },
  SetFraming({ zoom, offsetX, offsetY, yaw, pitch, roll, compact }) {
    framing = { zoom, offsetX, offsetY, yaw, pitch, roll, compact }
  },
  SetLipSync(level) {
    actor.level = level
  },
  SetLook: look => actor.lookAt(look, clock()),
  SpeakVisemes: (text, seconds) => actor.speak(text, seconds, clock()),
  ClearVisemes() { actor.vowelAt = undefined },
  SetEmotion: (name, { holdMs }) => actor.feel(name, holdMs / 1000, clock()),
  PlayAnim: name => actor.play(name, clock()),
  LockLookToUser(milliseconds) { actor.lookLockedUntil = clock() + milliseconds / 1000 },
  UnlockLook() { actor.lookLockedUntil = 0 },
  Wake() {},
  Suspend() {
    clearTimeout(timer)
    dueAt = Infinity
    actor.level = 0 // the end of the speech will not reach us
  },
  Resume() { isNew = true },
  DropUserModels() {
    if (isImported(wantedModel ?? '')) {
      stage.clear()
      wantedModel = undefined
    }
    dropImported()
  },
  PreloadModels: () => builtIn.forEach(id => load(id).catch(() => models.delete(id))),
}

try {
  stage = new Stage(canvas)
} catch {
  document.title = 'no-webgl'
}
if (stage) {
  for (const [name, call] of Object.entries(calls))
    window[`brillhaven${name}`] = (...values) => { call(...values); drawIn(0) }
  addEventListener('resize', window.brillhavenWake)
  canvas.addEventListener('webglcontextrestored', window.brillhavenResume)
  if (window.__brillhavenPendingState)
    window.brillhavenSetState(window.__brillhavenPendingState)
}
