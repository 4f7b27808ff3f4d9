import type { Ticket } from '../ticket'

/** Planned for the Passage team's next sprint, and what waits behind it. */
export const passageNext: Ticket[] = [
  {
    key: 'PAS-348',
    title: 'Move a whole group to another sailing',
    type: 'Story',
    by: 'aoife',
    for: 'joris',
    labels: ['self-service', 'groups'],
    points: 5,
    sprint: 1,
    text: `
      PAS-331 moves a booking as a whole. Groups often want to move a part of it: the bus takes the early ferry, the teachers'
      car the next one.

      - Choose who moves, everyone else stays
      - Discounts are worked out anew for both parts
      - Both parts keep the same booking number, with "A" and "B"
    `,
  },
  {
    key: 'PAS-349',
    title: 'Choose seats from a list',
    type: 'Story',
    by: 'nadia',
    for: 'priya',
    labels: ['accessibility', 'seat-map'],
    points: 3,
    sprint: 1,
    text: `
      The map is hard to use on a small phone, and for people who can't see it. A list beside it, "Window seats, 14 free",
      leads to the same choice in two steps.
    `,
  },
  {
    key: 'PAS-350',
    title: 'Tell people on the waiting list how likely it is',
    type: 'Story',
    by: 'aoife',
    for: 'ivo',
    priority: 'Low',
    labels: ['summer', 'self-service'],
    points: 3,
    sprint: 1,
    text: `
      "You are number 7" says little. From last year's cancellations we know that seven places come free on most Fridays, and
      hardly ever on a Tuesday. Say "very likely", "maybe" or "unlikely", and nothing more exact than that.
    `,
    comments: [
      [
        'ivo',
        'Three seasons of data are enough for the big routes. For the small ones I would say nothing at all.',
      ],
    ],
  },
  {
    key: 'PAS-351',
    title: 'Vehicles over 3.5 tonnes need their own price',
    type: 'Story',
    by: 'ruth',
    for: 'joris',
    labels: ['pricing', 'customer-request'],
    points: 3,
    sprint: 1,
    text: 'Sund & Øer charge heavy campers by weight from May on. Ask for it only when the number plate says that it matters.',
  },
  {
    key: 'PAS-352',
    title: 'Checkout works on a weak connection',
    type: 'Story',
    by: 'mikkel',
    for: 'priya',
    priority: 'High',
    labels: ['performance', 'mobile'],
    points: 5,
    sprint: 1,
    text: `
      Many people book from the pier, with one bar of signal. Each step waits for the one before to be stored.

      **Goal:** on a connection of 50 kB/s, each step takes less than two seconds, and nothing typed is ever lost.
    `,
  },
  {
    key: 'PAS-329',
    title: 'Sailings of partner companies in one search',
    type: 'Story',
    by: 'aoife',
    labels: ['timetable', 'api'],
    points: 13,
    text: `
      To reach Little Corran from the mainland, you need two companies and two bookings. Show both legs as one trip.

      !info Too large as it stands. Before we plan it, we need to know who pays when the first ferry is late.
    `,
    comments: [
      ['mara', 'Let us split this: showing both legs is useful on its own, and nobody has to pay anybody.'],
    ],
  },
  {
    key: 'PAS-330',
    title: 'Invoices for companies',
    type: 'Story',
    by: 'ruth',
    labels: ['payments', 'customer-request'],
    points: 5,
    text: 'Builders travel every day and want one invoice a month, with their own order number on it. About 60 companies ask for this, and get a spreadsheet from Ruth.',
  },
  {
    key: 'PAS-333',
    title: 'Gift vouchers with a picture',
    type: 'Story',
    by: 'nadia',
    priority: 'Lowest',
    labels: ['vouchers'],
    points: 3,
    text: 'A voucher is a code in an e-mail. It could be a card with a picture of the ferry, to print or to send. Nice to have before Christmas.',
  },
  {
    key: 'PAS-334',
    title: 'Delete accounts that nobody uses',
    type: 'Task',
    by: 'samuel',
    labels: ['privacy'],
    points: 3,
    text: `
      We keep accounts for ever, and promise three years. Write to people after two and a half, delete after three, and keep
      the bookings without names for the statistics.
    `,
  },
  {
    key: 'PAS-337',
    title: 'The language changes back to English during payment',
    type: 'Bug',
    by: 'lena',
    priority: 'Low',
    labels: ['i18n', 'payments'],
    text: 'The payment page opens in English for everyone. The provider takes a language in the address, we just never send it.',
  },
  {
    key: 'PAS-353',
    title: 'Print the receipt in the currency that was paid',
    type: 'Bug',
    by: 'ruth',
    labels: ['payments'],
    text: 'Norwegian passengers pay in kroner and get a receipt in euros. Their tax office wants to see the same figure as on the bank statement.',
  },
]
