/**
 * Draws a person's head and shoulders as SVG text from a handful of named choices. The tables hold
 * colours and outlines by name, Looks picks one entry of each, and drawPortrait stacks the shapes
 * in a square of 96 by 96 units. The same looks give the same picture, as nothing is left to
 * chance.
 */
const SKIN = { fair: '#f3d3bd', light: '#ecc4a2', olive: '#d9a578', tan: '#b97f55', deep: '#7d4f35' }
const HAIR = {
  black: '#26211f',
  brown: '#5b3d2b',
  sand: '#c99d5f',
  copper: '#b0532c',
  grey: '#8d8f92',
  rose: '#a8546a',
}
/**
 * Each pair is the shirt first and the wall behind the person second; drawPortrait takes them
 * apart in that order.
 */
const TOPS = {
  teal: ['#2d7f80', '#cfe5e1'],
  navy: ['#2f4468', '#d5deea'],
  plum: ['#74446c', '#eadbe7'],
  moss: ['#5d7440', '#e1e8d3'],
  sea: ['#3b6fa3', '#d6e4f0'],
  grey: ['#55606b', '#dfe3e6'],
  rose: ['#c07a85', '#f3dfe1'],
  rust: ['#ad5a34', '#f2dfd3'],
  mustard: ['#b98a2c', '#f1e6cb'],
} as const

/** Outlines of hair. `front` is drawn over the head, `behind` is covered by head and shoulders. */
const CUTS: Record<string, { front: string; behind?: string }> = {
  short: { front: 'M29 45q-2-21 19-22q21 1 19 22q-3-11-10-13q-12 3-19 0q-7 3-9 13z' },
  swept: { front: 'M28 46q-4-25 22-25q20 1 18 24q-3-8-8-13q-13 5-26-1q-4 5-6 15z' },
  bob: {
    front: 'M30 42q6-3 12-12q9 9 25 11q2-20-19-20t-18 21z',
    behind: 'M25 60q-3-40 23-41q26 1 23 41q-10 5-23 5t-23-5z',
  },
  long: { front: 'M30 43q9-4 14-14q8 10 22 13q1-21-18-21t-18 22z', behind: 'M24 84q-5-64 24-65q29 1 24 65z' },
  bun: {
    front: 'M29 43q6-9 19-10q13 1 19 10q1-21-19-21t-19 21z',
    behind: 'M48 8a9 9 0 1 1 0 18a9 9 0 0 1 0-18z',
  },
  curly: {
    front:
      'M28 45a7 7 0 0 1-1-12a8 8 0 0 1 8-10a10 10 0 0 1 13-4a10 10 0 0 1 13 4a8 8 0 0 1 8 10a7 7 0 0 1-1 12q-3-9-9-12q-11 3-22 0q-6 3-9 12z',
  },
  scarf: {
    front: 'M48 19q-24 1-23 29q1 20 23 28q22-8 23-28q1-28-23-29zm0 11q16 0 16 19t-16 20q-16-1-16-20t16-19z',
    behind: 'M22 90q0-70 26-71q26 1 26 71z',
  },
  bald: { front: '' },
}

export interface Looks {
  skin: keyof typeof SKIN
  /**
   * CUTS is a Record with string keys, so the compiler accepts any string here. A name that CUTS
   * lacks fails only when the portrait is drawn.
   */
  hair: keyof typeof CUTS
  hairColour: keyof typeof HAIR
  top: keyof typeof TOPS
  beard?: boolean
  glasses?: boolean
}

export function drawPortrait({ skin, hair, hairColour, top, beard, glasses }: Looks): string {
  const [shirt, wall] = TOPS[top]
  const cut = CUTS[hair]!
  // A missing or empty outline gives no element at all, which is how a cut without hair behind the
  // head, or a bald head, is drawn.
  const path = (shape: string | undefined, fill: string) =>
    shape ? `<path d="${shape}" fill="${fill}"/>` : ''
  // SVG paints later shapes over earlier ones, so this order is the layering: wall, hair behind,
  // shirt, neck, head, beard, front hair, eyes, mouth, glasses. With a beard the mouth takes the
  // colour of the skin, to stand out against the hair.
  const parts = [
    `<rect width="96" height="96" fill="${wall}"/>`,
    path(cut.behind, HAIR[hairColour]),
    `<path d="M12 96q2-22 25-25h22q23 3 25 25z" fill="${shirt}"/>`,
    `<path d="M40 60h16v12q-8 8-16 0z" fill="${SKIN[skin]}"/><path d="M40 66q8 6 16 0v3q-8 6-16 0z" opacity=".12"/>`,
    `<ellipse cx="48" cy="48" rx="18" ry="21" fill="${SKIN[skin]}"/>`,
    beard ? path('M30 50q1 22 18 22t18-22q-3 8-9 8q-9-3-18 0q-6 0-9-8z', HAIR[hairColour]) : '',
    path(cut.front, HAIR[hairColour]),
    '<circle cx="41" cy="47" r="1.9" fill="#2b2624"/><circle cx="55" cy="47" r="1.9" fill="#2b2624"/>',
    `<path d="M43 59q5 4 10 0" fill="none" stroke="${beard ? SKIN[skin] : '#7a3b35'}" stroke-width="1.8" stroke-linecap="round"/>`,
    glasses
      ? '<g fill="none" stroke="#33383d" stroke-width="1.5"><circle cx="41" cy="47" r="5.6"/><circle cx="55" cy="47" r="5.6"/><path d="M46.600 47h2.800"/></g>'
      : '',
  ]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">${parts.join('')}</svg>`
}
