/*
 * Holds the pages of the HOME space as data, with nothing computed. Each text is in the shorthand
 * of parseMarkup, which removes the common margin, so texts can be indented along with the code.
 * Pages refer to each other by title: "under" names the page above, and a link in a text has the
 * title in its round brackets. The array is joined with the other lists in index.ts.
 */
import type { Page } from '../ticket'

/**
 * A title is a key as well as a heading. Renaming the welcome page means changing "under" in the
 * three pages below it, and its own text links to two of those and to "On call" in engineering.ts.
 * A table row has to stay on one line, and an empty cell still needs its bars: the row for
 * Crossing has three cells, the last one empty. A heading may begin with a number, as in the
 * roadmap, because the hash signs are looked at before list markers. An ampersand is written
 * plainly, since toStorage escapes it.
 */
export const companyPages: Page[] = [
  {
    title: 'Welcome to Kestrel Harbour',
    space: 'HOME',
    by: 'mara',
    edited: 12,
    versions: 9,
    text: `
      We make software for small ferry companies. Nine of them, with 41 ships, carry 6.2 million passengers a year. Most of those
      people just want to get home, or to the beach, and should hardly notice us.

      ## What we make
      | Product | For | In short |
      | **Passage** | passengers and offices | book, pay, change, get your money back |
      | **Quay** | crews | check tickets, load vehicles, report delays |
      | **Tide** | ourselves | timetables, positions, data, and everything that keeps running |

      ## Where to start
      - New here? [Your first week](Your first week)
      - Don't know a word? [Words of the harbour](Words of the harbour)
      - Something is broken? [On call](On call)
    `,
  },
  {
    title: 'Your first week',
    space: 'HOME',
    under: 'Welcome to Kestrel Harbour',
    by: 'lena',
    edited: 33,
    versions: 6,
    text: `
      Nobody expects you to be productive in your first week. Have a look around, ask a lot, and go on a boat.

      ## Monday
      - [ ] Laptop, badge, and a hello to everyone
      - [ ] Lunch with your buddy, who answers the questions you don't want to ask in public
      - [ ] Start Passage on your machine. If that takes more than an hour, it is our fault: tell Lena

      ## Tuesday and Wednesday
      - [ ] Listen in with support for half a day
      - [ ] Fix something small. There is always a list of tickets with the label ~quick-win~

      ## Thursday
      - [ ] Go along on a ferry, wear the orange vest, scan tickets

      ## Friday
      - [ ] Tell the team what surprised you. You only see it once
    `,
  },
  {
    title: 'Words of the harbour',
    space: 'HOME',
    under: 'Welcome to Kestrel Harbour',
    by: 'mikkel',
    edited: 71,
    versions: 14,
    text: `
      Use these words in tickets, in code and on the screen. One word for one thing.

      | Word | Meaning | Not |
      | Sailing | one departure of one ship, on one day | trip, tour |
      | Route | from one port to another | line |
      | Crossing | the time at sea | |
      | Booking | what somebody has paid for, for one or more people | order |
      | Hold | places kept for ten minutes during checkout | reservation |
      | Lane | a row of vehicles on deck | track |
      | Move | taking a booking to another sailing | rebooking |
      | Resident | lives on the island, and pays less | local |

      Port is left and starboard is right, when you look ahead. If you can't remember: _port_ and _left_ have four letters.
    `,
  },
  {
    title: 'Our customers',
    space: 'HOME',
    under: 'Welcome to Kestrel Harbour',
    by: 'aoife',
    edited: 20,
    versions: 22,
    text: `
      The five largest. Call them by their names, and know one thing about each of them.

      | Company | Ships | Good to know |
      | Corran Isles | 6 | first to try everything, answer within the hour |
      | Sund & Øer | 11 | timetable comes twice a year, as a spreadsheet |
      | Marsland Lines | 5 | the only ones with cabins |
      | Vesterhavn | 4 | half of their passengers are bicycles |
      | Little Corran Community Ferry | 1 | the captain is also the support desk |

      We visit each of them once a year, and not in order to sell something.
    `,
  },
  {
    title: 'Tone of voice',
    space: 'HOME',
    by: 'nadia',
    edited: 15,
    versions: 11,
    text: `
      Our passengers stand in the rain with a suitcase. Say what they need to know, then stop.

      ## Rules
      1. The most important thing comes first: "Your 16:10 is cancelled."
      2. Then what they can do: "The 17:30 has room. Take it?"
      3. Then why, in a few words: "Too much wind."

      ## Changes
      | Instead of | We say |
      | Your reservation has been successfully modified | You're now on the 17:30 |
      | An error occurred during payment | Your card wasn't charged. Try again? |
      | Please be advised that | |

      We apologise when something is our fault, once, and mean it. We don't apologise for the weather.
    `,
  },
  {
    title: 'Roadmap: spring and summer',
    space: 'HOME',
    by: 'aoife',
    edited: 4,
    versions: 17,
    text: `
      Three things this season. Whatever serves none of them waits until autumn.

      ## 1. Passengers help themselves
      Move a booking, get a refund, join a waiting list, without a call. **Measure:** calls for each thousand bookings, from 31 to 15.

      ## 2. Boats leave on time
      Faster scanning, better loading plans, delays known at once. **Measure:** departures within five minutes, from 78 % to 90 %.

      ## 3. Summer holds
      The first Monday of bookings, and the first weekend in July. **Measure:** nobody writes about us in the newspaper.

      !info Not this season: hotels, buses, a loyalty programme. All good ideas, and all of them somebody else's job at the moment.
    `,
  },
]
