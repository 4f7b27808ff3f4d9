/*
 * Turns a hand-written staff list into the records that the rest of the demo uses, once, when the
 * module loads. Account id and e-mail are derived from `id` and `name`, so they come out the same
 * on each run without being stored. planCommits finds a ticket's assignee by `accountId` and a
 * commit's author by `id`; speakName shares `plainName` to find recordings.
 */
import { drawPortrait, type Looks } from './drawPortrait'

interface Person {
  /** The name that the demo's texts and tickets use. */
  id: string
  /**
   * Decides the e-mail and, through it, the GitLab username. Accents are dropped, á becoming a,
   * but a letter like ø doesn't decompose and would stay in the address.
   */
  name: string
  role: string
  looks: Looks
}

/**
 * The order counts: gitlabIdOf adds the position to 101, so the first person is 101 and the third
 * 103, and somebody inserted in between shifts all who follow. Ids here fit into the eight
 * characters to which the account id pads them: `mara` becomes `mara----` before it is turned into
 * hex.
 */
const STAFF: Person[] = [
  {
    id: 'mara',
    name: 'Mara Lindqvist',
    role: 'Engineering lead',
    looks: { skin: 'fair', hair: 'bob', hairColour: 'sand', top: 'teal' },
  },
  {
    id: 'joris',
    name: 'Joris van Dael',
    role: 'Backend engineer',
    looks: { skin: 'fair', hair: 'short', hairColour: 'brown', beard: true, top: 'navy' },
  },
  {
    id: 'priya',
    name: 'Priya Raman',
    role: 'Frontend engineer',
    looks: { skin: 'tan', hair: 'long', hairColour: 'black', top: 'plum' },
  },
  {
    id: 'tomas',
    name: 'Tomás Oliveira',
    role: 'Payments engineer',
    looks: { skin: 'olive', hair: 'curly', hairColour: 'black', glasses: true, top: 'moss' },
  },
  {
    id: 'aoife',
    name: 'Aoife Brennan',
    role: 'Product manager, Passage',
    looks: { skin: 'fair', hair: 'long', hairColour: 'copper', top: 'sea' },
  },
  {
    id: 'kenji',
    name: 'Kenji Mori',
    role: 'Mobile engineer',
    looks: { skin: 'light', hair: 'swept', hairColour: 'black', top: 'grey' },
  },
  {
    id: 'nadia',
    name: 'Nadia Haddad',
    role: 'Product designer',
    looks: { skin: 'olive', hair: 'scarf', hairColour: 'rose', top: 'rose' },
  },
  {
    id: 'samuel',
    name: 'Samuel Okoro',
    role: 'Platform engineer',
    looks: { skin: 'deep', hair: 'short', hairColour: 'black', glasses: true, top: 'rust' },
  },
  {
    id: 'lena',
    name: 'Lena Fischer',
    role: 'Quality engineer',
    looks: { skin: 'light', hair: 'bun', hairColour: 'brown', glasses: true, top: 'mustard' },
  },
  {
    id: 'mikkel',
    name: 'Mikkel Dahl',
    role: 'Product manager, Quay',
    looks: { skin: 'fair', hair: 'bald', hairColour: 'grey', beard: true, top: 'navy' },
  },
  {
    id: 'ruth',
    name: 'Ruth Adeyemi',
    role: 'Support lead',
    looks: { skin: 'deep', hair: 'curly', hairColour: 'black', top: 'sea' },
  },
  {
    id: 'ivo',
    name: 'Ivo Petrov',
    role: 'Data engineer',
    looks: { skin: 'light', hair: 'swept', hairColour: 'grey', top: 'plum' },
  },
]

/** A name without accents and capitals, as addresses and file names have it. */
export const plainName = (name: string) => name.normalize('NFD').replaceAll(/\p{M}/gu, '').toLowerCase()

/** The people of Kestrel Harbour. Their addresses are the same in every tool, which is how records are matched. */
export const people = STAFF.map(person => ({
  ...person,
  accountId: `712020:${Buffer.from(person.id.padEnd(8, '-')).toString('hex')}`,
  email: `${plainName(person.name).replaceAll(' ', '.')}@kestrelharbour.example`,
  portrait: drawPortrait(person.looks),
}))
