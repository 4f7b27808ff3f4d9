import type { Ticket } from '../ticket'

/** Tide, the platform beneath the other products: timetables, positions, data, and what keeps it all running. */
export const tideTickets: Ticket[] = [
  {
    key: 'TIDE-61',
    title: 'Timetables that follow the tide',
    type: 'Story',
    by: 'mikkel',
    for: 'ivo',
    priority: 'High',
    labels: ['timetable'],
    points: 8,
    sprint: -2,
    status: 'Done',
    text: `
      Little Corran can only be reached two hours either side of high water. Its timetable is typed in by hand for every day of
      the year, from a printed table.

      Work it out from the tide predictions, show it to the office for a check, and publish it with one click.
    `,
    comments: [
      [
        'ivo',
        "Compared with this year's printed table: 1,404 sailings, 1,401 the same. The other three were typing errors in print.",
      ],
    ],
  },
  {
    key: 'TIDE-62',
    title: 'Move the databases to the new version',
    type: 'Task',
    by: 'samuel',
    for: 'samuel',
    labels: ['infrastructure'],
    points: 5,
    sprint: -2,
    status: 'Done',
    text: `
      - [x] Rehearse with a copy
      - [x] Reports database
      - [x] Bookings, on a Tuesday at 03:00
      - [x] Remove the old servers after two weeks
    `,
    comments: [
      ['samuel', 'Bookings were read-only for 70 seconds. Two people were online, neither of them noticed.'],
    ],
  },
  {
    key: 'TIDE-64',
    title: 'One log for a request through all services',
    type: 'Task',
    by: 'joris',
    for: 'samuel',
    labels: ['observability'],
    points: 3,
    sprint: -2,
    status: 'Done',
    text: 'To follow one booking, we search five logs by time and hope. Every request gets an id at the edge, which all services pass on and write down.',
  },
  {
    key: 'TIDE-65',
    title: 'Positions of ships are up to five minutes old',
    type: 'Bug',
    by: 'mikkel',
    for: 'ivo',
    labels: ['positions'],
    points: 2,
    sprint: -2,
    status: 'Done',
    text: 'The receiver sends every ten seconds, and we read every five minutes, because that was enough for the map in 2021. Read as it comes.',
  },
  {
    key: 'TIDE-67',
    title: 'Tests take 19 minutes',
    type: 'Task',
    by: 'lena',
    for: 'lena',
    priority: 'High',
    labels: ['developer-experience'],
    points: 5,
    sprint: -1,
    status: 'Done',
    text: `
      People start the tests, fetch coffee, and forget what they were doing. Where the time goes:

      | Part | Minutes |
      | Installing | 4 |
      | Setting up databases, one for each test file | 9 |
      | The tests | 5 |
      | Reports | 1 |

      Goal: under six minutes.
    `,
    comments: [
      ['lena', '5:40. Each file now copies a prepared database, which takes 80 ms instead of 6 s.'],
      ['priya', 'My coffee consumption has halved. Thank you, I think.'],
    ],
  },
  {
    key: 'TIDE-68',
    title: 'Wake the right person at night',
    type: 'Task',
    by: 'mara',
    for: 'samuel',
    labels: ['observability', 'on-call'],
    points: 3,
    sprint: -1,
    status: 'Done',
    text: `
      Of 23 alerts last month, four needed somebody at night. The others can wait until eight.

      Each alert now says what passengers notice, what to try first, and links to [On call](On call).
    `,
    comments: [['joris', 'First week with nothing at night that could have waited. I slept.']],
  },
  {
    key: 'TIDE-70',
    title: 'Anonymise the copy of production',
    type: 'Task',
    by: 'samuel',
    for: 'ivo',
    labels: ['privacy', 'data'],
    points: 5,
    sprint: -1,
    status: 'Done',
    text: `
      The nightly copy for staging holds real names. Replace names, addresses, phone numbers and plates, so that the same person
      stays the same person across tables, and nobody can tell who.
    `,
  },
  {
    key: 'TIDE-71',
    title: 'Disk of the reports database fills up',
    type: 'Bug',
    by: 'samuel',
    for: 'samuel',
    priority: 'Highest',
    labels: ['infrastructure', 'incident'],
    points: 2,
    sprint: -1,
    status: 'Done',
    text: `
      91 % on Monday, 94 % today. A replication slot of a server that no longer exists keeps everything since March.

      ~~~sql
      select slot_name, pg_size_pretty(pg_wal_lsn_diff(pg_current_wal_lsn(), restart_lsn))
      from pg_replication_slots where not active;
      ~~~
    `,
    comments: [['samuel', 'Slot dropped, 310 GB free. An alert for slots without a reader is in place.']],
  },
  {
    key: 'TIDE-73',
    title: 'Publish delays within ten seconds',
    type: 'Story',
    by: 'mikkel',
    for: 'ivo',
    priority: 'High',
    labels: ['timetable', 'api'],
    points: 5,
    sprint: 0,
    status: 'Done',
    text: `
      A delay reported in Quay reaches the web shop after up to three minutes, the boards in the ports after five. Send it on as
      an event, and let everyone listen.

      Boards that were offline ask for what they missed.
    `,
    comments: [['ivo', 'Measured over the weekend: 2.1 seconds on average, 6 at worst.']],
  },
  {
    key: 'TIDE-74',
    title: 'Try out a release on one customer first',
    type: 'Story',
    by: 'mara',
    for: 'samuel',
    labels: ['rollout'],
    points: 5,
    sprint: 0,
    status: 'In Progress',
    text: `
      Yesterday's payment fault (PAS-347) hit all customers at once. Releases should go to one customer, then after an hour
      without new errors to everyone.

      1. The edge sends a customer's traffic to the new version
      2. Errors and slow answers are compared with the old one
      3. Worse: back by itself, and a message in the channel

      Corran Isles are happy to go first. They get the summer features early in return.
    `,
    comments: [
      ['joris', 'What about changes to the database? Both versions run against the same one for an hour.'],
      [
        'samuel',
        'Two steps, always: first add, then, a release later, remove. I am adding that to [How we release](How we release), with an example.',
      ],
    ],
  },
  {
    key: 'TIDE-75',
    title: 'Passenger forecast for each sailing',
    type: 'Story',
    by: 'aoife',
    for: 'ivo',
    labels: ['data', 'summer'],
    points: 8,
    sprint: 0,
    status: 'In Progress',
    text: `
      Companies decide two weeks ahead how many people and ships they need. A forecast from bookings so far, last year, holidays
      and weather would be better than a feeling.

      **First version:** the three large routes, once a day, with a range instead of a single number.

      | Route | Off by, last summer |
      | Feeling | 31 % |
      | Last year's same weekday | 22 % |
      | First try | 12 % |
    `,
    comments: [['ivo', 'Holidays matter most, weather least. People book for the beach and go in the rain.']],
  },
  {
    key: 'TIDE-76',
    title: 'Renew certificates of the port boards',
    type: 'Task',
    by: 'samuel',
    for: 'samuel',
    priority: 'High',
    labels: ['infrastructure'],
    points: 1,
    sprint: 0,
    status: 'Done',
    text: 'They end on the 30th, and the boards would go dark. Renew them, and let the boards do it by themselves from now on.',
  },
  {
    key: 'TIDE-77',
    title: 'Search in the logs is slow',
    type: 'Bug',
    by: 'lena',
    for: 'joris',
    priority: 'Low',
    labels: ['observability'],
    points: 2,
    sprint: 0,
    status: 'To Do',
    text: "Anything older than a day takes a minute. We search by booking number nine times out of ten, and it isn't indexed.",
  },
  {
    key: 'TIDE-78',
    title: 'Rehearse the loss of a data centre',
    type: 'Task',
    by: 'mara',
    for: 'samuel',
    labels: ['infrastructure'],
    points: 3,
    sprint: 0,
    status: 'To Do',
    text: `
      The plan says 15 minutes. It was written two years ago, and nobody has tried it since. Wednesday morning, staging first,
      everybody on call takes part.
    `,
  },
  {
    key: 'TIDE-79',
    title: 'Timetable import refuses leap days',
    type: 'Bug',
    by: 'lena',
    for: 'ivo',
    labels: ['timetable'],
    points: 1,
    sprint: 0,
    status: 'In Progress',
    text: 'Sund & Øer sent their timetable for the next two years. It stops at 29 February with "invalid date".',
  },
  {
    key: 'TIDE-80',
    title: 'One place for all customer settings',
    type: 'Story',
    by: 'aoife',
    labels: ['api'],
    points: 8,
    sprint: 1,
    text: 'Logo, languages, ports and rules for a customer are spread over four services. A new customer takes two weeks, most of it searching for the next thing to set.',
  },
  {
    key: 'TIDE-81',
    title: 'Keep events for a year',
    type: 'Task',
    by: 'ivo',
    labels: ['data'],
    points: 3,
    sprint: 1,
    text: 'The forecast (TIDE-75) needs last summer, and events are deleted after 90 days. Keep them in cheap storage, by month.',
  },
  {
    key: 'TIDE-82',
    title: 'Describe our events',
    type: 'Task',
    by: 'joris',
    priority: 'Low',
    labels: ['developer-experience'],
    text: 'There are 34 kinds by now. What is in them is known to whoever wrote them.',
  },
  {
    key: 'TIDE-83',
    title: 'Show what a customer costs us',
    type: 'Story',
    by: 'mara',
    priority: 'Low',
    labels: ['data', 'infrastructure'],
    text: 'Two small companies need as much of the platform as the three large ones together. We would like to know why, before we talk about prices.',
  },
]
