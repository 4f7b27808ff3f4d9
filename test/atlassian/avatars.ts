/*
 * Serves one SVG route, which looks a user up by accountId and lets the client keep the picture
 * for a day. An unknown id is refused with 404.
 */
import { Refusal } from '../support/site/Refusal'
import type { Routes } from './site'

const COLOURS = ['#2f6f8f', '#8f4f2f', '#4f7a3a', '#7a4a86', '#a0662a', '#3f5f9f', '#9a3f5a', '#2f7f6f']

/** A person's portrait, or the initials on a colour of their own, as Atlassian draws people without a picture. */
export const avatarRoutes: Routes = {
  'GET /avatar/{id}.svg': ({ site, params }) => {
    // The place in the list also picks the colour, so users 0 and 8 share one of the eight.
    const at = site.users.findIndex(({ accountId }) => accountId === params.id)
    const user = site.users[at]
    if (!user) throw new Refusal(404, '')
    // Only the first and last initials are drawn: three names give two letters, a single name
    // gives one.
    const initials = user.displayName.split(/\s+/).map(name => name[0])
    const drawn = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48"><rect width="48" height="48" fill="${
      COLOURS[at % COLOURS.length]
    }"/><text x="24" y="31" fill="#fff" font-family="sans-serif" font-size="19" text-anchor="middle">${
      (initials[0] ?? '') + (initials.length > 1 ? initials.at(-1) : '')
    }</text></svg>`
    return {
      headers: { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' },
      body: user.portrait ?? drawn,
    }
  },
}
