import { visemeTrack } from './visemes.js'

const { abs, exp, max, min, sin, PI } = Math

const atEase = {
  yaw: 0, pitch: 0, roll: 0, lift: 0, gazeX: 0, gazeY: 0, leftArm: 0, rightArm: 0, wave: 0,
  blink: 0, aa: 0, ih: 0, ou: 0, ee: 0, oh: 0, happy: 0, sad: 0, surprised: 0,
}
const vowels = ['aa', 'ih', 'ou', 'ee', 'oh']
const emotions = ['happy', 'sad', 'surprised']

// Seconds in which a part of the pose covers two thirds of its way.
const lagOf = part => part === 'blink' ? 0 : vowels.includes(part) ? 0.025
  : emotions.includes(part) || part.startsWith('gaze') || part === 'wave' || part === 'lift' ? 0.05 : 0.11

const postures = {
  listening: { roll: 0.2, pitch: 0.05, lift: 0.015, surprised: 0.16 },
  thinking: { roll: -0.16, pitch: -0.12, yaw: 0.2, gazeX: 0.8, gazeY: -0.9, ou: 0.14 },
  tooling: { roll: 0.06, pitch: 0.14, yaw: -0.12, gazeX: -0.5, gazeY: 0.8 },
  error: { pitch: 0.1, roll: -0.06, sad: 1 },
}

// What they add to the pose `t` seconds after their start.
const gestures = {
  hello: { seconds: 1, at: t => ({ happy: 1, roll: 0.2, lift: 0.03 * abs(sin(t * 2 * PI)) }) },
  nod: { seconds: 1, at: t => ({ happy: 1, pitch: 0.2 * max(0, sin(t * 4 * PI)) }) },
  waving: { seconds: 2, at: t => ({ happy: 1, roll: -0.14, rightArm: 1, wave: 0.4 * sin(t * 12) }) },
  celebrate: {
    seconds: 4.4,
    at: t => ({ happy: 1, leftArm: 1, rightArm: 1, wave: 0.3 * sin(t * 11), roll: 0.26 * sin(t * 5.5), lift: 0.07 * abs(sin(t * 5.5)) }),
  },
}

// A frame is dear: between these the face rests. It glances aside once nothing has caught its eye for a while.
const blinks = { delay: 0, period: 4.7, seconds: 0.2 }
const glances = { delay: 4.5, period: 7, seconds: 1.5 }

const shareOf = ({ delay, period, seconds }, time) => time < delay ? 1 : ((time - delay) % period) / seconds
const timeToNext = ({ delay, period }, time) => time < delay ? delay - time : period - (time - delay) % period

// Turns what the assistant does into a pose, and knows when the next frame is due. Times are in seconds.
export class Actor {
  pose = { ...atEase }
  look = { nx: 0, ny: 0.35 }
  level = 0
  status = 'idle'
  anim = ''
  lookLockedUntil = 0
  lookedAt = 0

  // `isSeen`: nobody is to be greeted later for what happened while the face was hidden.
  setState({ status, anim, isStill }, now, isSeen) {
    if (isSeen && status === 'done' && this.status !== 'done')
      this.play('nod', now)
    if (anim !== this.anim && (anim.includes('#') || this.anim.includes('#')))
      this.play(anim, now)
    if (status !== this.status)
      this.lookedAt = now
    Object.assign(this, { status, anim, isStill })
  }

  // A name that is no gesture ends the present one.
  play(name, now) {
    const gesture = gestures[name.split('#')[0]]
    this.gesture = gesture && { ...gesture, start: now }
  }

  feel(name, seconds, now) {
    this.emotion = emotions.includes(name) ? { name, until: now + seconds } : undefined
  }

  speak(text, seconds, now) {
    const shapeAt = visemeTrack(text)
    this.vowelAt = time => shapeAt((time - now) / seconds)
  }

  lookAt(look, now) {
    if (Math.hypot(look.nx - this.look.nx, look.ny - this.look.ny) > 0.1)
      this.lookedAt = now
    this.look = look
  }

  wanted(now) {
    const pose = { ...atEase, ...postures[this.status] }
    if (this.isStill)
      return pose
    const add = parts => Object.entries(parts).forEach(([part, value]) => { pose[part] += value })

    if (!pose.gazeX) {
      const { nx, ny } = now < this.lookLockedUntil ? { nx: 0, ny: 0.35 } : this.look
      const down = ny < 0.35 ? (ny - 0.35) / 1.35 : ny - 0.35 // the user's face is a little below ours
      add({ yaw: 0.36 * nx, pitch: 0.2 * down, roll: -0.05 * nx, gazeX: 0.85 * nx, gazeY: down })
      if (shareOf(glances, now - this.lookedAt) < 1)
        add({ gazeX: nx > 0 ? -0.4 : 0.4, gazeY: 0.15 })
    }
    if (this.level > 0) {
      const open = min(1, 1.15 * this.level ** 0.55)
      add({ [this.vowelAt?.(now) ?? 'aa']: open, pitch: 0.07 * (0.5 - open), roll: 0.07 * sin(now * PI / 2) })
    }
    if (this.gesture)
      add(this.gesture.at(now - this.gesture.start))
    if (this.emotion)
      add({ [this.emotion.name]: 1 })
    if (pose.happy)
      Object.assign(pose, { happy: 1, sad: 0, surprised: 0 })
    if (pose.happy || pose.surprised >= 1) // these open the mouth themselves
      vowels.forEach(vowel => { pose[vowel] *= 0.3 })

    const blink = shareOf(blinks, now)
    pose.blink = blink < 1 ? min(1, 1.3 * sin(blink * PI)) : 0
    return pose
  }

  // Moves the pose on by `step`. Gives the time until the next frame: 0 while it moves, Infinity when it rests.
  advance(now, step) {
    if (this.gesture && now >= this.gesture.start + this.gesture.seconds)
      this.gesture = undefined
    if (this.emotion && now >= this.emotion.until)
      this.emotion = undefined

    let isMoving = Boolean(this.gesture)
    for (const [part, value] of Object.entries(this.wanted(now))) {
      const gap = lagOf(part) && !this.isStill ? (this.pose[part] - value) * exp(-step / lagOf(part)) : 0
      const hasArrived = abs(gap) < 0.004
      this.pose[part] = hasArrived ? value : value + gap
      isMoving ||= !hasArrived
    }
    if (isMoving || (shareOf(blinks, now) < 1 && !this.isStill))
      return 0
    const ends = [this.lookLockedUntil, this.emotion?.until].filter(time => time > now).map(time => time - now)
    if (this.isStill)
      return min(...ends)
    const sinceLook = now - this.lookedAt
    const glance = shareOf(glances, sinceLook) < 1 ? glances.seconds * (1 - shareOf(glances, sinceLook)) : timeToNext(glances, sinceLook)
    return min(glance, timeToNext(blinks, now), ...ends)
  }
}
