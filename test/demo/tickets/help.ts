import type { Ticket } from '../ticket'

/** Harbour Help, where passengers and ferry companies ask for help. They read what is answered there. */
export const helpTickets: Ticket[] = [
  {
    key: 'HELP-208',
    title: 'My ticket says "used", and I was never on board',
    by: 'ruth',
    for: 'ruth',
    status: 'Resolved',
    moved: 6,
    text: 'I missed the ferry at 8:10 and wanted to take the next one. The gate says that my ticket was used.',
    comments: [['ruth', 'Your ticket is good for any ferry until Sunday. Sorry for the fright at the gate!']],
  },
  {
    key: 'HELP-211',
    title: 'Charged twice for one car',
    type: 'Bug',
    by: 'ruth',
    for: 'tomas',
    priority: 'High',
    status: 'In Progress',
    moved: 2,
    text: `
      Booked on Friday for two adults and a car, and my bank shows the amount twice:

      - 22:14, 84.00
      - 22:15, 84.00
    `,
    comments: [
      ['ruth', 'We can see both payments. One of them goes back to you, and we will write when it does.'],
    ],
  },
  {
    key: 'HELP-214',
    title: 'Receipts with the name of our company',
    by: 'ruth',
    for: 'ruth',
    status: 'Waiting for customer',
    moved: 1,
    text: 'Our drivers take the ferry every day. The tax office wants the name of the company on each receipt, not that of the driver.',
    comments: [['ruth', 'Gladly. Which name and address should they carry?']],
  },
  {
    key: 'HELP-215',
    title: 'Is there room for a canoe on the roof?',
    by: 'ruth',
    priority: 'Low',
    text: 'It is 4.90 m long, the car is 4.20 m. Do I book the length of the car or that of the canoe?',
  },
]
