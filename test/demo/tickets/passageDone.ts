import type { Ticket } from '../ticket'

/** The Passage team's last four sprints. */
export const passageDone: Ticket[] = [
  {
    key: 'PAS-281',
    title: 'Show the way from the parking area to the pier',
    type: 'Story',
    by: 'aoife',
    for: 'priya',
    labels: ['content'],
    points: 3,
    sprint: -4,
    status: 'Done',
    text: `
      Drivers miss the ferry because the navigation ends at the harbour office. Each port gets a small map with check-in
      lane, parking and foot path, on the confirmation and on the ticket.
    `,
  },
  {
    key: 'PAS-283',
    title: 'Booking search by phone number',
    type: 'Story',
    by: 'ruth',
    for: 'joris',
    labels: ['back-office'],
    points: 2,
    sprint: -4,
    status: 'Done',
    text: 'People on the phone rarely have their booking number at hand. Search by the number they are calling from, with or without country code and blanks.',
  },
  {
    key: 'PAS-284',
    title: 'Dogs are counted as passengers',
    type: 'Bug',
    by: 'ruth',
    for: 'joris',
    priority: 'High',
    labels: ['checkout'],
    points: 2,
    sprint: -4,
    status: 'Done',
    text: `
      A family of four with a dog takes five places, and on the small boats that is one family fewer. Animals have a
      ticket but no seat.
    `,
    comments: [['mikkel', 'The crew will like this one. They have been counting dogs by hand.']],
  },
  {
    key: 'PAS-287',
    title: 'Pay with MobilePay',
    type: 'Story',
    by: 'aoife',
    for: 'tomas',
    priority: 'High',
    labels: ['payments', 'customer-request'],
    points: 8,
    sprint: -4,
    status: 'Done',
    text: `
      Four in ten Danish passengers leave at the card form. Offer MobilePay first when the browser's language is Danish, or
      the route begins in Denmark.

      - Reservation when booking, capture at departure
      - Refunds go back the same way
      - Finance gets the fees as a column of their own
    `,
    comments: [
      [
        'aoife',
        'One week in: 38 % of Danish bookings, and fewer people leave at the last step. Lovely work.',
      ],
    ],
  },
  {
    key: 'PAS-290',
    title: 'Confirmation page jumps while it loads',
    type: 'Bug',
    by: 'nadia',
    for: 'priya',
    priority: 'Low',
    labels: ['performance'],
    points: 1,
    sprint: -4,
    status: 'Done',
    text: 'The map arrives last and pushes the "Add to wallet" button down just as people reach for it. Keep its room free from the start.',
  },
  {
    key: 'PAS-294',
    title: 'Discounts for islanders',
    type: 'Story',
    by: 'aoife',
    for: 'joris',
    priority: 'High',
    labels: ['pricing', 'customer-request'],
    points: 5,
    sprint: -3,
    status: 'Done',
    text: `
      Residents of the islands travel for a fixed price, all year. They prove it once, with the letter from the
      municipality, and the discount is then tied to their account.

      | Route | Adult | Child | Car |
      | Corran – Mainland | 4.00 | free | 12.00 |
      | Corran – Little Corran | 2.50 | free | 8.00 |

      The discount can't be combined with others, and counts for up to two guests.
    `,
    comments: [
      [
        'lena',
        'Tested with a resident, two guests and a third one, who pays the full price. The summary explains why.',
      ],
    ],
  },
  {
    key: 'PAS-295',
    title: 'Export of bookings stops after 10,000 rows',
    type: 'Bug',
    by: 'ruth',
    for: 'ivo',
    labels: ['back-office', 'reports'],
    points: 2,
    sprint: -3,
    status: 'Done',
    text: 'Marsland Lines noticed that their July report ends on the 19th. The export reads one page of results and calls it a day. It should go on to the end, and say how many rows it wrote.',
  },
  {
    key: 'PAS-297',
    title: 'Remember the passengers of the last trip',
    type: 'Story',
    by: 'nadia',
    for: 'priya',
    labels: ['checkout'],
    points: 3,
    sprint: -3,
    status: 'Done',
    text: `
      Half of our passengers travel the same route with the same people every few weeks. Offer last time's names on the
      passenger step: one click each, nothing chosen beforehand.
    `,
  },
  {
    key: 'PAS-299',
    title: 'Vouchers can be used in part',
    type: 'Story',
    by: 'aoife',
    for: 'tomas',
    labels: ['vouchers', 'payments'],
    points: 5,
    sprint: -3,
    status: 'Done',
    returned: true,
    text: `
      A voucher of 50 for a trip of 32 is gone afterwards. Keep the rest on the same code, show it at the next checkout and
      on the confirmation, and let it end when the voucher does.
    `,
    comments: [
      ['lena', 'Two tabs, same voucher, both paid. Sorry!'],
      [
        'tomas',
        'Good catch. The amount is now taken in the same transaction that makes the booking, and the second tab gets a clear message.',
      ],
    ],
  },
  {
    key: 'PAS-301',
    title: 'Seat map is blurry on large screens',
    type: 'Bug',
    by: 'nadia',
    for: 'priya',
    priority: 'Low',
    labels: ['seat-map'],
    points: 1,
    sprint: -3,
    status: 'Done',
    text: 'The deck plans are pictures from 2019. Draw them from the same data as the seats, sharp at every size, and 400 kB lighter.',
  },
  {
    key: 'PAS-303',
    title: 'Upgrade the web shop to React 19',
    type: 'Task',
    by: 'priya',
    for: 'priya',
    labels: ['tech-debt'],
    points: 3,
    sprint: -3,
    status: 'Done',
    text: `
      Two libraries held us back: the old date picker, which the calendar has replaced, and the form helper, which has a new version.

      - [x] Types and tests
      - [x] Measure the start on a slow phone, before and after
      - [x] Remove the three work-arounds marked "until 19"
    `,
    comments: [
      [
        'priya',
        'First page on a slow phone: 3.9 s before, 3.1 s after. Most of that is the old date picker being gone.',
      ],
    ],
  },
  {
    key: 'PAS-306',
    title: 'Waiting list for full sailings',
    type: 'Story',
    by: 'aoife',
    for: 'joris',
    priority: 'High',
    labels: ['self-service', 'summer'],
    points: 8,
    sprint: -2,
    status: 'Done',
    text: `
      On summer weekends most sailings with cars are full by Wednesday, and about one in twelve bookings is cancelled later.
      Nobody hears of the free places.

      1. "Tell me when there is room" on every full sailing
      2. The first on the list gets an e-mail and **two hours** to book
      3. Then the next one is asked

      People on the list see their place in the queue, and can leave it with one click.
    `,
    comments: [
      [
        'joris',
        'Vehicles made this harder than it looked: a free place for a motorbike is no use to a camper. The list is now walked in order until somebody fits.',
      ],
      [
        'aoife',
        'First weekend: 212 places filled that would have sailed empty. Sund & Øer want to put it on their front page.',
      ],
    ],
  },
  {
    key: 'PAS-308',
    title: 'Prices in the calendar',
    type: 'Story',
    by: 'nadia',
    for: 'priya',
    labels: ['checkout', 'pricing'],
    points: 5,
    sprint: -2,
    status: 'Done',
    text: `
      Show the lowest price under each day, so that people who are free to choose find the cheap days without trying them one
      by one. Prices are read a month at a time, and the calendar never waits for them.
    `,
  },
  {
    key: 'PAS-309',
    title: 'Danish letters are broken in the receipt',
    type: 'Bug',
    by: 'ruth',
    for: 'tomas',
    labels: ['i18n', 'payments'],
    points: 1,
    sprint: -2,
    status: 'Done',
    text: '"Sønderborg" is printed as "S?nderborg". The PDF has a font without the letters. Use the one from the tickets, which has them all.',
  },
  {
    key: 'PAS-311',
    title: 'Log in with a link instead of a password',
    type: 'Story',
    by: 'aoife',
    for: 'joris',
    labels: ['security', 'self-service'],
    points: 5,
    sprint: -2,
    status: 'Done',
    text: `
      Two thirds of all log-ins begin with "Forgot password". Send a link that works once, for 15 minutes, in the browser that
      asked for it.

      The password stays for those who want it, one step further away.
    `,
    comments: [
      [
        'samuel',
        'Please keep the token out of the access log. The edge writes full addresses unless told otherwise.',
      ],
      ['joris', 'Done, it travels after the "#" and never reaches a server log.'],
    ],
  },
  {
    key: 'PAS-313',
    title: 'Confirmation e-mails end up in spam',
    type: 'Bug',
    by: 'ruth',
    for: 'samuel',
    priority: 'Highest',
    labels: ['e-mail', 'incident'],
    points: 2,
    sprint: -2,
    status: 'Done',
    text: `
      Since Friday noon, mails to two large providers are filed as spam. The new sending address was added, but its signature
      record wasn't published for customers with a domain of their own.

      - [x] Publish the record for all 14 domains
      - [x] Send Friday's and Saturday's confirmations again
      - [x] A daily check that signs, sends and reads a test mail for each domain
    `,
    comments: [
      ['ruth', 'Calls about missing tickets are back to normal.'],
      ['samuel', 'The daily check found one more domain, expired since spring. Nobody had noticed.'],
    ],
  },
  {
    key: 'PAS-315',
    title: 'One address for all prices',
    type: 'Task',
    by: 'joris',
    for: 'ivo',
    labels: ['api', 'pricing'],
    points: 3,
    sprint: -2,
    status: 'Done',
    text: 'Web shop, back office and the tourist offices each calculate prices their own way, and differ by a cent now and then. All three ask the price service from now on.',
  },
  {
    key: 'PAS-318',
    title: 'Ask for the vehicle by its number plate',
    type: 'Story',
    by: 'aoife',
    for: 'priya',
    labels: ['checkout'],
    points: 5,
    sprint: -1,
    status: 'Done',
    text: `
      "How long is your car?" is the question at which most people leave checkout. For Danish, Dutch and Norwegian plates we
      can look up make, length and height.

      - Show what was found, and let people correct it: roof boxes and bike racks count
      - Plates are kept as long as the booking, no longer
      - When the register is down, ask as before
    `,
    comments: [
      [
        'priya',
        'The registers answer in 300 to 900 ms, so I ask as soon as the plate is complete, not on "Continue".',
      ],
      ['lena', 'My own car is 12 cm longer in the register than in my drive. Close enough for a ferry.'],
    ],
  },
  {
    key: 'PAS-320',
    title: 'Refunds take until the next day',
    type: 'Bug',
    by: 'ruth',
    for: 'tomas',
    priority: 'High',
    labels: ['refunds', 'payments'],
    points: 3,
    sprint: -1,
    status: 'Done',
    text: `
      We promise "within an hour", but refunds are sent to the bank once a night. Send them as they come, and keep the
      nightly run for those that failed.
    `,
  },
  {
    key: 'PAS-321',
    title: 'Tickets on one page when printed',
    by: 'ruth',
    for: 'nadia',
    priority: 'Low',
    labels: ['tickets'],
    points: 1,
    sprint: -1,
    status: 'Done',
    text: 'A family of five prints five pages, with one code each. Put up to six on a page, large enough for the scanners on board.',
    comments: [['kenji', 'Tried with the oldest scanner we have: reads all six from 20 cm.']],
  },
  {
    key: 'PAS-322',
    title: 'Checkout for tourist offices',
    type: 'Story',
    by: 'aoife',
    for: 'joris',
    labels: ['api', 'customer-request'],
    points: 8,
    sprint: -1,
    status: 'Done',
    returned: true,
    text: `
      Eleven tourist offices sell our tickets, by phone and with a fax machine in two cases. They get an address of their own
      to book through, with a contract price and one invoice a month.

      ~~~http
      POST /partners/bookings
      { "sailing": "CRN-0912-0815", "passengers": 2, "vehicle": null, "reference": "WB-2291" }
      ~~~

      The whole interface is described in [Partner interface](Partner interface).
    `,
    comments: [
      [
        'lena',
        'A booking with a reference that was used before makes a second one. It should return the first.',
      ],
      ['joris', 'Fixed, and described. The same reference gives the same booking for 30 days.'],
    ],
  },
  {
    key: 'PAS-324',
    title: 'Show delays on the booking page',
    type: 'Story',
    by: 'mikkel',
    for: 'priya',
    labels: ['timetable', 'self-service'],
    points: 3,
    sprint: -1,
    status: 'Done',
    text: 'The crew reports delays in Quay, and passengers learn of them at the pier. Show the expected departure on the booking page, and say when it was last updated.',
  },
  {
    key: 'PAS-325',
    title: 'Checkout forgets the return trip after "Back"',
    type: 'Bug',
    by: 'lena',
    for: 'priya',
    labels: ['checkout'],
    points: 2,
    sprint: -1,
    status: 'Done',
    text: `
      1. Choose a return trip
      2. Go on to the passengers
      3. Press "Back" in the browser

      The way out is still chosen, the way back isn't. Some notice only on the island.
    `,
  },
  {
    key: 'PAS-327',
    title: 'Keep card numbers out of the error reports',
    type: 'Task',
    by: 'samuel',
    for: 'tomas',
    priority: 'High',
    labels: ['security', 'payments'],
    points: 2,
    sprint: -1,
    status: 'Done',
    text: `
      When somebody types a card number into the wrong field, the error report holds that field. We found three in the last
      90 days, and deleted them.

      Anything that looks like a card number is now blacked out in the browser, before the report is sent.
    `,
  },
]
