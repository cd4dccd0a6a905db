// What tells the built-in avatars apart. A pair of colours is lit and shaded.
export const looks = {
  diduri: { name: 'Diduri', skin: [0xffe4d2, 0xf2b9a8], hair: [0x7fd6c2, 0x3f8f9c], gleam: 0xb6f1df, line: 0x1f4a58, iris: [0x6b3410, 0xffbe4d],
            coat: [0xf4efe4, 0xb9b4c8], trim: [0xeab861, 0xb9803a], blush: 0xffb4ac, length: 2.5, sweep: 0.16, buns: true, eye: 1 },
  rud: { name: 'Rud', skin: [0xd9a077, 0xb3735a], hair: [0xb84a32, 0x6e2730], gleam: 0xe67a4e, line: 0x38141a, iris: [0x12385c, 0x7cc8f5],
         coat: [0x44598a, 0x29335a], trim: [0xdde3ee, 0x98a2bd], blush: 0xd98668, length: 2.0, sweep: -0.34, spikes: true, eye: 0.86 },
}
