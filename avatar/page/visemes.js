const lettersOf = { ee: 'eéèêëēfv', ih: 'iíìîïīyl', oh: 'oóòôöõōr', ou: 'uúùûüūwbmp' }

const shapeOf = letter => Object.keys(lettersOf).find(shape => lettersOf[shape].includes(letter)) ?? 'aa'
const weightOf = letter => /\s/.test(letter) ? 0.35 : 'aeiouy'.includes(letter) ? 1.15 : 0.55

// Gives the mouth's shape at each share of the time that the text takes.
export function visemeTrack(text) {
  let total = 0
  const keys = [...text.toLowerCase()].map(letter => ({ shape: shapeOf(letter), end: total += weightOf(letter) }))
  return share => keys.find(key => key.end > share * total)?.shape
}
