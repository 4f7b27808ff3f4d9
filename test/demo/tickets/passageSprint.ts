import type { Ticket } from '../ticket'

/** What the Passage team works on now: passengers move a booking to another sailing by themselves. */
export const passageSprint: Ticket[] = [
  {
    key: 'PAS-331',
    title: 'Move a booking to another sailing',
    type: 'Story',
    by: 'aoife',
    for: 'priya',
    priority: 'High',
    labels: ['self-service', 'checkout'],
    points: 8,
    sprint: 0,
    status: 'In Progress',
    text: `
      People who miss a ferry, or see the forecast, call support to move their booking. That was **1,140 calls** last
      month, a third of all of them. They should be able to do it themselves from the confirmation e-mail.

      ## How it works
      1. "Change sailing" on the booking page lists the sailings of the same route for the next 30 days.
      2. Full sailings are shown, greyed out, so nobody wonders where the 16:10 went.
      3. Picking one shows the price difference before anything is changed (PAS-332).
      4. The old places are given back only once the new ones are confirmed.

      ![Change sailing: list of departures with the current one marked](1440x900)

      ## Done when
      - [x] Route and passengers stay as they are, vehicles included
      - [x] Works without an account, from the link in the e-mail
      - [ ] A booking can be moved up to 30 minutes before departure
      - [ ] Support sees the move in the booking's history

      !note Bookings made through the tourist offices are left out for now. Their contracts say that only the office
      may change them.
    `,
    comments: [
      [
        'nadia',
        'The list and the empty state are final in the design file. On phones the price moves below the time, everything else stays.',
      ],
      [
        'priya',
        'List and selection are on staging, behind the flag ~change-sailing~. Next is the confirmation step. @joris, can I count on the places being held for ten minutes while someone thinks about the price?',
      ],
      [
        'joris',
        'Yes, the hold from checkout works for this too. Send ~purpose: "move"~ so that it shows up on its own in the dashboard.',
      ],
      [
        'aoife',
        'Corran Isles asked whether we can switch it on for them first. I said end of this sprint, if the tests hold.',
      ],
    ],
  },
  {
    key: 'PAS-332',
    title: 'Charge or refund the difference when a booking moves',
    type: 'Story',
    by: 'aoife',
    for: 'tomas',
    priority: 'High',
    labels: ['payments', 'self-service'],
    points: 5,
    sprint: 0,
    status: 'In Review',
    moved: 0.8,
    text: `
      A move can make a booking dearer or cheaper. The rules come from finance and are the same for all customers:

      | New sailing is | What happens | When |
      | dearer | the card on file is charged | before the move |
      | cheaper | the difference goes back to the card | within an hour |
      | the same | nothing | |
      | cheaper, paid by voucher | a new voucher | at once |

      If the charge fails, the booking **stays where it was** and the passenger is told so in one sentence. There must be
      no state in between.

      ~~~ts
      const move = await planMove(booking, sailing)
      if (move.difference > 0) await charge(booking.payment, move.difference, { key: move.id })
      await applyMove(move)
      ~~~

      ~move.id~ is the idempotency key, so a second click can't charge twice.
    `,
    comments: [
      [
        'tomas',
        'Ready for review. The part worth a careful look is what happens when we charge and then lose the database: the move is picked up again by the nightly job, with the same key.',
      ],
      [
        'joris',
        'Read it twice, it holds. One question: what if the new sailing is cancelled between the charge and the move?',
      ],
      ['tomas', 'Then ~applyMove~ fails, and the job refunds. I have added a test for exactly that.'],
    ],
  },
  {
    key: 'PAS-335',
    title: 'Cabins stay blocked after a refund',
    type: 'Bug',
    by: 'ruth',
    for: 'joris',
    priority: 'Highest',
    labels: ['refunds', 'seat-map', 'customer-request'],
    points: 3,
    sprint: 0,
    status: 'In Progress',
    text: `
      On the night ferry, a refunded cabin still shows as taken. Marsland Lines sailed on Saturday with **eleven empty
      cabins** and a waiting list.

      ## Steps
      1. Book cabin 214 on any night sailing and pay.
      2. Refund the booking from the back office.
      3. Open the seat map for the same sailing.

      **Expected:** 214 is free.
      **What happens:** 214 stays grey until the next morning.

      ![Seat map after the refund, cabin 214 still grey](1280x760)

      Deck seats are fine, it is only cabins.
    `,
    comments: [
      [
        'joris',
        'Found it. The refund releases places by passenger, but a cabin belongs to the booking as a whole, so nothing matches. The clean-up at 04:00 frees it by accident.',
      ],
      [
        'ruth',
        'Thanks! Until the fix is out, we free them by hand. @lena has the list of sailings for the weekend.',
      ],
      [
        'joris',
        'Fix is written. I am adding a check that compares the seat map with the bookings every hour, so we hear about the next one before a customer does.',
      ],
    ],
  },
  {
    key: 'PAS-336',
    title: 'E-mail: your booking has moved',
    type: 'Story',
    by: 'aoife',
    for: 'priya',
    labels: ['self-service', 'e-mail'],
    points: 2,
    sprint: 0,
    text: `
      After a move, passengers get one e-mail with the new sailing, new tickets, and what was paid or refunded.

      - Subject: "You're now on the {time} to {port}"
      - The old tickets stop working at once, and the mail says so
      - Same languages as the confirmation: English, Danish, German, Dutch

      Texts are in [Tone of voice](Tone of voice), section "Changes".
    `,
  },
  {
    key: 'PAS-338',
    title: 'Sailings on the night the clocks change show the wrong arrival',
    type: 'Bug',
    by: 'lena',
    for: 'joris',
    labels: ['timetable'],
    points: 2,
    sprint: 0,
    status: 'Done',
    text: `
      The night ferry that leaves at 23:30 on the last Saturday of October is shown as arriving at 06:30. It arrives at
      05:30 local time, because the crossing takes seven hours and the clocks go back in between.

      We add the duration to the local departure time. It has to be added to the instant, and written in the zone of the
      _arrival_ port afterwards.
    `,
    comments: [
      [
        'lena',
        'Checked both changes of the year, and the one route that crosses a time zone. All correct now.',
      ],
    ],
  },
  {
    key: 'PAS-339',
    title: 'Accept a comma in the vehicle length',
    by: 'ruth',
    for: 'priya',
    priority: 'Low',
    labels: ['checkout', 'i18n'],
    points: 1,
    sprint: 0,
    status: 'Done',
    text: `
      "4,85" is refused with "Please enter a number". Most of our passengers write it exactly like that. Accept comma and
      point, in every language, and show the length back in the passenger's own way.
    `,
  },
  {
    key: 'PAS-340',
    title: 'Slow down guessing of voucher codes',
    type: 'Task',
    by: 'samuel',
    for: 'joris',
    priority: 'High',
    labels: ['security', 'vouchers'],
    points: 3,
    sprint: 0,
    status: 'Done',
    text: `
      The voucher check answers as often as it is asked. On Sunday night one address tried **41,000 codes** in two hours. It
      found none, but with eight characters it is only a matter of patience.

      - Five wrong codes for a checkout, then a pause of a minute, doubling each time
      - Twenty an hour for an address, whatever the checkout
      - The same answer for "unknown" and "already used"
      - An alert when the rate of wrong codes is ten times the usual

      See [Handling secrets and personal data](Handling secrets and personal data) for what may be logged.
    `,
    comments: [
      ['samuel', 'Addresses are blocked at the edge as a first aid. That list can go once this is live.'],
      [
        'joris',
        'Live since this morning. Two real people ran into the pause so far, both had typed an O for a zero. We now accept either.',
      ],
    ],
  },
  {
    key: 'PAS-341',
    title: 'Use the seat map with the keyboard',
    type: 'Story',
    by: 'nadia',
    for: 'priya',
    labels: ['accessibility', 'seat-map'],
    points: 5,
    sprint: 0,
    status: 'In Review',
    moved: 5,
    returned: true,
    text: `
      The seat map only works with a mouse or a finger. From June on, the accessibility act applies to our customers, and
      three of them have asked for a date.

      ## Keys
      | Key | Does |
      | Tab | enters the map, and leaves it |
      | Arrows | next seat in that direction, across the aisle too |
      | Space | takes or gives back the seat |
      | Home, End | first and last seat of the row |

      A screen reader says row, seat, what is special about it, and whether it is free: "Row 12, seat C, window, table, free".

      ## Not part of this
      Choosing seats from a list. That is a good idea, and its own ticket.
    `,
    comments: [
      [
        'lena',
        'Back to you: with a screen reader, "free" is read out twice, and focus is lost after taking the last free seat of a row.',
      ],
      [
        'priya',
        'Both fixed. The double "free" came from the tooltip, which is now hidden from screen readers.',
      ],
      ['nadia', 'Tried it with my eyes closed. I got a window seat!'],
    ],
  },
  {
    key: 'PAS-342',
    title: 'Wallet passes disappear a day before departure',
    type: 'Bug',
    by: 'ruth',
    for: 'tomas',
    priority: 'High',
    labels: ['tickets', 'mobile'],
    points: 2,
    sprint: 0,
    status: 'In Progress',
    moved: 5,
    text: `
      Passengers with an iPhone find their pass under "Expired" on the morning of the trip. Seven calls this week, all
      about early sailings.

      We set the expiry to midnight _before_ the departure. It should be six hours after arrival, so that it survives a
      delay as well.

      Passes that are already on phones need an update push, or the summer bookings will all do this.
    `,
    comments: [
      [
        'tomas',
        'New passes are right. For the 18,000 that are out there I send the push in portions of 500 a minute, starting with the next departures.',
      ],
    ],
  },
  {
    key: 'PAS-343',
    title: 'Rehearse the opening of the summer timetable',
    type: 'Task',
    by: 'mara',
    for: 'samuel',
    labels: ['performance', 'summer'],
    points: 5,
    sprint: 0,
    text: `
      Bookings for the summer open on the first Monday of the month at 10:00. Last year we had 3,200 people in the first
      minute, and checkout took 40 seconds until 10:25.

      Play last year's first half hour against staging, at twice the speed:

      1. Restore the anonymised copy of production
      2. Replay the recorded traffic with ~tide replay --from summer-opening --speed 2~
      3. Watch the three things that gave in last time: database connections, the price service, the seat map

      **Good enough:** 95 of 100 checkouts in under 3 seconds, none lost.

      The plan for the day itself is in [Summer opening: plan for the day](Summer opening: plan for the day).
    `,
    comments: [
      [
        'ivo',
        'The anonymised copy is from Thursday and has the new routes in it. Takes about 25 minutes to restore.',
      ],
    ],
  },
  {
    key: 'PAS-344',
    title: 'Group bookings lose the name of the last passenger',
    type: 'Bug',
    by: 'lena',
    for: 'priya',
    labels: ['checkout', 'groups'],
    points: 2,
    sprint: 0,
    status: 'Done',
    text: `
      With ten or more passengers, the last name is empty on the ticket when someone presses Enter in that field instead of
      clicking "Continue". The form is sent before the field has been read.

      Found while testing school trips. Bookings since Monday are affected: 14 of them, list is with support.
    `,
    comments: [
      [
        'ruth',
        'All 14 groups have their right tickets. One teacher wrote back to thank us for noticing before he did.',
      ],
    ],
  },
  {
    key: 'PAS-345',
    title: 'Remove the old price cache',
    type: 'Task',
    by: 'joris',
    for: 'joris',
    priority: 'Low',
    labels: ['tech-debt', 'pricing'],
    points: 3,
    sprint: 0,
    status: 'In Progress',
    moved: 6,
    text: `
      Since the price service answers in 20 ms, nobody needs the cache in front of it. It costs us a bug every few weeks: a
      price is changed, and one in four passengers still sees the old one for an hour.

      - [x] Measure without it for a week on staging
      - [ ] Switch it off for one customer
      - [ ] Switch it off for all
      - [ ] Delete the code, the Redis instance and the page about clearing it
    `,
    comments: [['joris', 'On hold since Tuesday, PAS-335 comes first.']],
  },
  {
    key: 'PAS-346',
    title: 'Say what to do when a sailing is cancelled',
    type: 'Story',
    by: 'nadia',
    for: 'nadia',
    labels: ['content', 'self-service'],
    points: 1,
    sprint: 0,
    status: 'Done',
    text: `
      The page says "This sailing has been cancelled." and nothing more. People then call. It should offer, in this order:

      1. the next sailing with room, with one button to take it
      2. all other sailings
      3. the money back

      And it should say why, if we know: wind, a technical fault, ice.
    `,
  },
  {
    key: 'PAS-347',
    title: 'Charged twice after reloading the bank page',
    type: 'Bug',
    by: 'ruth',
    for: 'tomas',
    priority: 'Highest',
    labels: ['payments', 'incident'],
    points: 3,
    sprint: 0,
    status: 'Done',
    text: `
      Nine passengers were charged twice yesterday between 14:00 and 16:00. All of them had reloaded the page on which the
      bank asks for the code.

      !warning Money is involved: refunds first, causes second. Ruth has the list and answers the passengers.

      ## What we know
      - The reload starts a second payment with a new key
      - The bank confirms both
      - It began with yesterday's release at 13:48, which was rolled back at 16:02

      ## To do
      - [x] Roll back
      - [x] Refund all nine
      - [x] Keep the key in the checkout instead of the page
      - [x] Alert when a booking has more than one successful payment
    `,
    comments: [
      ['ruth', "All nine refunded and called. Two of them hadn't noticed yet."],
      [
        'tomas',
        'The key now belongs to the checkout. Reloading, going back, or a second tab all end up with the same payment.',
      ],
      [
        'mara',
        'The review is written: [Passengers charged twice](Review: passengers charged twice). What I like most is the alert, we would have known after four minutes.',
      ],
    ],
  },
]
