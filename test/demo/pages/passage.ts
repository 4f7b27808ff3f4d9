/*
 * Holds the pages of the PASS space as data, in the shorthand that parseMarkup reads. Three of
 * them hang below "Passage at a glance" by its title, and the others stand without a parent. "How
 * money flows" ties the files together: it links to "Refund rules" here and to the review of the
 * double charges in engineering.ts, so those titles can't change alone.
 */
import type { Page } from '../ticket'

/**
 * Fields that don't apply are left out, as "under" often is, and "versions" in the notes of the
 * sprint review. A long paragraph may be broken, but the next line must not begin with a sign that
 * starts a block: a line that happened to open with "15. " would become a list. A broken list item
 * needs its next line indented further than the margin, or that line becomes a paragraph. Blank
 * lines inside a fence are kept, as between the head and the body of the partner request. A
 * closing bracket within a linked title would end the link early.
 */
export const passagePages: Page[] = [
  {
    title: 'Passage at a glance',
    space: 'PASS',
    by: 'aoife',
    edited: 26,
    versions: 8,
    text: `
      Passage is where people book. It runs under the name of each ferry company, in four languages.

      - **Web shop** (~passage-web~): search, seats, checkout, changes
      - **Booking service** (~passage-api~): places, holds, prices, payments
      - **Back office**: for support and the companies' own people

      ## Numbers worth knowing
      | | Winter | July |
      | Bookings a day | 4,100 | 23,800 |
      | From search to ticket | 2 min 40 | 3 min 10 |
      | Paid on a phone | 64 % | 71 % |
    `,
  },
  {
    title: 'How money flows',
    space: 'PASS',
    under: 'Passage at a glance',
    by: 'tomas',
    edited: 9,
    versions: 12,
    text: `
      Read this before you touch anything with "payment" in its name.

      1. Checkout makes a **hold** on the places and a **payment** with a key of its own
      2. The provider reserves the amount. Nothing has been paid yet
      3. The booking is stored, and the places are taken
      4. We capture the amount. Only now does money move

      If 3 fails, the reservation lapses by itself. If 4 fails, a job tries again for three days, then a person looks at it.

      ~~~ts
      // One key for one checkout. It survives reloads, second tabs and impatient people.
      await provider.reserve({ amount, key: checkout.paymentKey })
      ~~~

      !warning Never make the key in the browser. We did, and [charged nine people twice](Review: passengers charged twice).

      ## Refunds
      They go back the way the money came. Rules for who gets how much are in [Refund rules](Refund rules).
    `,
  },
  {
    title: 'Refund rules',
    space: 'PASS',
    under: 'Passage at a glance',
    by: 'ruth',
    edited: 41,
    versions: 7,
    text: `
      The same for all companies, unless the table says so.

      | When | What they get back |
      | more than 24 hours before | everything |
      | 2 to 24 hours before | everything but 10 |
      | less than 2 hours before | half |
      | after departure | nothing, but be kind |
      | we cancelled | everything, and the next sailing if they like |

      **Marsland Lines:** cabins are free to cancel until 48 hours before, then half.

      ## Being kind
      Support may refund up to 50 without asking anybody. Missed the boat because of a hospital, a breakdown or a goat on the
      road: refund, and write down which.
    `,
  },
  {
    title: 'How the seat map works',
    space: 'PASS',
    under: 'Passage at a glance',
    by: 'joris',
    edited: 5,
    versions: 5,
    text: `
      Each ship has decks, each deck has places, each place has a kind: seat, cabin or lane metre.

      A place is free when there is neither a booking nor a hold on it. That is worked out when the map is opened, and kept for five
      seconds.

      ## Cabins are different
      A seat belongs to a passenger. A cabin belongs to the **booking**, since it is sold as a whole. Code that releases places has to
      treat both. Until PAS-335 it didn't, and cabins stayed blocked after a refund.

      ## Checking
      Every hour, a job compares the map with the bookings. Differences are listed in the back office under "Places".
    `,
  },
  {
    title: 'Partner interface',
    space: 'PASS',
    by: 'joris',
    edited: 18,
    versions: 10,
    text: `
      For tourist offices and travel agencies who sell our tickets.

      ## Getting a key
      Write to Ruth. Each office gets one key for testing and one for real, and can replace both at any time.

      ## Booking
      ~~~http
      POST /partners/bookings
      Authorization: Bearer …

      { "sailing": "CRN-0912-0815", "passengers": 2, "vehicle": null, "reference": "WB-2291" }
      ~~~

      The answer holds the booking number and the address of the tickets. The same ~reference~ gives the same booking for 30 days, so
      it is safe to send it again.

      ## Answers
      | Status | Meaning | What to do |
      | 201 | booked | |
      | 409 | the sailing is full | offer the next one, it is in the answer |
      | 422 | something is missing | show the text, it is written for people |
      | 429 | too many at once | wait as long as ~Retry-After~ says |
    `,
  },
  {
    title: 'Research: why people leave checkout',
    space: 'PASS',
    by: 'nadia',
    edited: 52,
    versions: 3,
    text: `
      Twelve passengers, six on a phone, four on the pier, two in their own kitchen. Everybody booked a real trip with our money.

      ## What we saw
      1. **The length of the car.** Nine of twelve guessed. Three went outside to measure, one of them came back
      2. **The price appears late.** People take the cheapest day, then the fee for the car doubles it
      3. **"Create an account"** looked like something one has to do

      > I know how long the ferry is, but who knows how long their car is?

      ## What we do about it
      - Ask for the number plate, not the length (PAS-318)
      - Prices in the calendar, vehicle included (PAS-308)
      - Accounts are offered after the booking

      Recordings are deleted after 60 days, as promised.
    `,
  },
  {
    title: 'Summer opening: plan for the day',
    space: 'PASS',
    by: 'mara',
    edited: 2,
    versions: 6,
    text: `
      Bookings for the summer open on Monday at 10:00. Last year it was 3,200 people in the first minute. We expect twice that.

      ## Before
      - [x] Nothing is released from Thursday on
      - [ ] Rehearsal at double speed (PAS-343)
      - [ ] The waiting room is tested, with its text in four languages

      ## On the day
      | Time | What | Who |
      | 08:30 | More servers, more database connections | Samuel |
      | 09:30 | Everybody in one room, or one call | Mara |
      | 09:55 | Waiting room on | Joris |
      | 10:00 | Open | Aoife |
      | 10:30 | Look at payments, one by one | Tomás |
      | 12:00 | Pizza | Ruth |

      ## If it gets too much
      Let fewer people through the waiting room, first. Then switch off the prices in the calendar, then the seat map. Never payments.
    `,
  },
  {
    title: 'Notes: last sprint review',
    space: 'PASS',
    by: 'aoife',
    edited: 8,
    text: `
      With Corran Isles and Marsland Lines.

      ## Shown
      - Number plate in place of the length (PAS-318). Applause, really
      - Delays on the booking page (PAS-324)
      - Tourist offices can book by themselves (PAS-322)

      ## Heard
      - Marsland Lines ask for cabins on the waiting list as well
      - Corran Isles would like to move bookings "yesterday", so that is the next sprint's goal
      - Could the delay also say why? Crews know, passengers would forgive more

      ## Promised
      - [ ] Aoife sends both the dates for the summer opening
      - [x] Nadia shows the new cancellation page before it is built
    `,
  },
]
