import type { Ticket } from '../ticket'

/** Quay, the app with which crews check in passengers and load vehicles. One flow, no sprints. */
export const quayTickets: Ticket[] = [
  {
    key: 'QUAY-118',
    title: 'Scan tickets without a connection',
    type: 'Story',
    by: 'mikkel',
    for: 'kenji',
    priority: 'High',
    labels: ['offline', 'scanning'],
    status: 'Done',
    moved: 58,
    text: `
      On the pier in Corran there is no signal below the wall, which is exactly where the cars stand. The app loads the
      passenger list an hour before departure and checks tickets against that.

      - Green: on the list
      - Yellow: valid ticket, but not on the list as it was an hour ago
      - Red: wrong sailing, used, or refunded
    `,
    comments: [
      ['mikkel', 'Went along for two days. 412 tickets, three yellow, no red that should have been green.'],
    ],
  },
  {
    key: 'QUAY-121',
    title: 'Two scanners, one ticket',
    type: 'Bug',
    by: 'mikkel',
    for: 'kenji',
    labels: ['offline', 'scanning'],
    status: 'Done',
    moved: 49,
    text: 'With two people scanning offline, the same ticket is green on both. The scanners now tell each other over Bluetooth, and mark the later one yellow.',
  },
  {
    key: 'QUAY-124',
    title: 'Larger buttons for gloves',
    type: 'Story',
    by: 'nadia',
    for: 'kenji',
    labels: ['design'],
    status: 'Done',
    moved: 43,
    text: `
      It is November, and everybody wears gloves. The three buttons that matter while loading, "On board", "Wait" and "Skip",
      fill the lower third of the screen.
    `,
    comments: [['nadia', 'Tested with the thickest gloves I could find. And with mittens, for science.']],
  },
  {
    key: 'QUAY-127',
    title: 'Report a delay with two taps',
    type: 'Story',
    by: 'mikkel',
    for: 'kenji',
    priority: 'High',
    labels: ['timetable'],
    status: 'Done',
    moved: 36,
    text: `
      The captain says "twenty minutes", and somebody has to tell the office, the next port, and 180 passengers. One button,
      then 10, 20, 30 minutes or "don't know". Everything else happens by itself (PAS-324).
    `,
  },
  {
    key: 'QUAY-130',
    title: 'App drains the battery by noon',
    type: 'Bug',
    by: 'mikkel',
    for: 'kenji',
    priority: 'High',
    labels: ['performance'],
    status: 'Done',
    moved: 30,
    text: `
      The handhelds last until 12:30, the last ferry leaves at 21:00. The camera stays on between two scans, and so does the
      search for other scanners.

      | Build | Battery at noon | at 21:00 |
      | 4.2 | 9 % | empty since 12:30 |
      | 4.3 | 71 % | 34 % |
    `,
    comments: [['kenji', 'The figures for 4.3 are from Saturday, three devices, about 900 scans each.']],
  },
  {
    key: 'QUAY-132',
    title: 'Show which cars leave the ferry first',
    type: 'Story',
    by: 'mikkel',
    for: 'ivo',
    labels: ['loading'],
    status: 'Done',
    moved: 25,
    text: 'On routes with two stops, cars for the first one must not stand behind cars for the second. The app shows a lane for each stop, and suggests where the next car goes.',
  },
  {
    key: 'QUAY-134',
    title: 'Crew can log in with their badge',
    type: 'Story',
    by: 'samuel',
    for: 'kenji',
    labels: ['security'],
    status: 'Done',
    moved: 19,
    text: `
      Six people share a handheld, and its PIN is written on the back. Hold the badge to the device, and it is yours until you
      put it in the charger.
    `,
    comments: [['samuel', 'Nice side effect: we now know who let the two goats on board.']],
  },
  {
    key: 'QUAY-136',
    title: 'Passenger list misses people who booked late',
    type: 'Bug',
    by: 'ruth',
    for: 'joris',
    priority: 'Highest',
    labels: ['scanning', 'incident'],
    status: 'Done',
    moved: 14,
    text: `
      Whoever books in the last ten minutes isn't on the list, and gets a yellow light. On Friday that was a school class of 31.

      The list is read once. It should be read again every two minutes for as long as there is a connection.
    `,
    comments: [
      ['joris', 'The list can now be asked for changes only, which is 2 kB in place of 180.'],
      ['mikkel', 'Crews are told: yellow with "booked 5 min ago" is fine, let them on.'],
    ],
  },
  {
    key: 'QUAY-138',
    title: 'Count the people on board',
    type: 'Story',
    by: 'mikkel',
    for: 'kenji',
    priority: 'High',
    labels: ['safety'],
    status: 'Done',
    moved: 8,
    text: `
      Before casting off, the captain signs for the number of people on board. Today somebody adds up three lists. The app
      shows one number, made of passengers, crew, and children without a ticket, and stores what was signed.
    `,
    comments: [
      ['lena', "Checked with the authority's own form. Infants count as persons, dogs still don't."],
    ],
  },
  {
    key: 'QUAY-140',
    title: 'Screen is hard to read in the sun',
    type: 'Bug',
    by: 'mikkel',
    for: 'nadia',
    labels: ['design'],
    status: 'Done',
    moved: 3,
    text: 'Grey on white disappears as soon as the sun comes out. Outdoors the app now uses black, white and the three signal colours, and nothing in between.',
  },
  {
    key: 'QUAY-142',
    title: 'Load trucks by weight',
    type: 'Story',
    by: 'mikkel',
    for: 'ivo',
    priority: 'High',
    labels: ['loading', 'safety'],
    status: 'Testing',
    moved: 1.4,
    text: `
      Heavy trucks must stand in the middle, and the two sides may differ by four tonnes at most. Experienced crews do this in
      their heads. In summer we have many who aren't.

      The app shows the weight on each side while loading, and warns _before_ a truck drives on that would tip the balance.

      ![Deck from above, weight on port and starboard](1200x680)

      ~~~
      port       38.2 t  ███████████████
      starboard  35.9 t  ██████████████
      ~~~
    `,
    comments: [
      [
        'ivo',
        "The rules differ by ship. They now come from the ship's papers, which Mikkel has typed in for all nine.",
      ],
      [
        'lena',
        'Tested with the plans of last August. It would have warned twice, and both times the crew had moved a truck by hand.',
      ],
    ],
  },
  {
    key: 'QUAY-143',
    title: 'Scanner freezes after a call',
    type: 'Bug',
    by: 'mikkel',
    for: 'kenji',
    priority: 'High',
    labels: ['scanning'],
    status: 'Testing',
    moved: 0.2,
    returned: true,
    text: `
      A call comes in, is declined, and the camera picture stands still. Only a restart helps, with forty cars waiting.

      Happens on the older handhelds with Android 11.
    `,
    comments: [
      ['lena', 'Declining works. When the caller hangs up first, it still freezes.'],
      ['kenji', 'There are three ways for a call to end, of course. Build 4.5.2 handles all of them.'],
    ],
  },
  {
    key: 'QUAY-145',
    title: 'Say why a ticket is red',
    type: 'Story',
    by: 'ruth',
    for: 'kenji',
    labels: ['scanning'],
    status: 'Testing',
    moved: 0.8,
    text: `
      "Not valid" starts a discussion on the pier. "This ticket is for tomorrow, 08:15" ends it.

      | Case | Text |
      | other day | This ticket is for {day}, {time} |
      | other route | This ticket is for {from} to {to} |
      | used | Scanned at {time}, by {name} |
      | refunded | Refunded on {day} |
    `,
  },
  {
    key: 'QUAY-146',
    title: 'Sell a ticket on the pier',
    type: 'Story',
    by: 'mikkel',
    for: 'kenji',
    priority: 'High',
    labels: ['payments', 'customer-request'],
    status: 'In Progress',
    moved: 2,
    text: `
      One in fifteen passengers comes without a ticket. They pay cash, get a slip of paper, and the office types it in on Monday.

      - Choose route and number of people, nothing else
      - Pay by holding a card or phone to the handheld
      - The ticket goes to their phone by a code on our screen

      ## Open questions
      - [x] Can the handhelds take cards? Yes, from model T2 on
      - [ ] What about cash? @aoife asks finance
      - [ ] Receipts for companies
    `,
    comments: [
      [
        'tomas',
        'The provider wants to see the app before they let us go live. I have booked the 12th with them.',
      ],
      [
        'aoife',
        'Finance says cash stays, at least on the islands. So it is "paid in cash" plus a button, and the till is counted at night.',
      ],
    ],
  },
  {
    key: 'QUAY-147',
    title: 'Show passengers who need help',
    type: 'Story',
    by: 'nadia',
    for: 'kenji',
    labels: ['accessibility'],
    status: 'In Progress',
    moved: 1.1,
    text: `
      People who booked help, for instance with a wheelchair, appear at the top of the list an hour before departure, with what
      they need and where they will be waiting. The crew confirms, and the passenger gets a message: "Anna will meet you at
      the ticket office."
    `,
  },
  {
    key: 'QUAY-148',
    title: 'Loading plan for the new ferry',
    type: 'Task',
    by: 'mikkel',
    for: 'ivo',
    labels: ['loading'],
    status: 'In Progress',
    moved: 9,
    text: `
      The _Corran Star_ sails from spring on: five lanes instead of four, and a ramp that only takes vehicles up to 3.10 m on the
      upper deck.

      Waiting for the final drawings from the yard.
    `,
    comments: [
      ['ivo', 'Drawings were promised for last Friday.'],
      ['mikkel', 'I have called them. "This week", they say.'],
    ],
  },
  {
    key: 'QUAY-149',
    title: 'Update the handhelds overnight',
    type: 'Task',
    by: 'samuel',
    for: 'samuel',
    labels: ['rollout'],
    status: 'In Progress',
    moved: 0.1,
    text: `
      86 handhelds on nine ships run five different versions. They should update in the charger, one ship at a time, and go back
      by themselves when the app doesn't start.

      See [How we release](How we release).
    `,
  },
  {
    key: 'QUAY-150',
    title: 'Hand over to the next shift',
    type: 'Story',
    by: 'mikkel',
    priority: 'High',
    labels: ['design'],
    status: 'Ready',
    moved: 2.4,
    text: 'At 14:00 the crew changes, and what happened in the morning is told while loading. A short list would do: delays, broken things, passengers who come back in the evening.',
  },
  {
    key: 'QUAY-151',
    title: 'Scan the number plates of waiting cars',
    type: 'Story',
    by: 'kenji',
    labels: ['scanning', 'loading'],
    status: 'Ready',
    moved: 3,
    text: `
      Drivers hold a phone against a wet window, and we hold a scanner against it from outside. The plate is right there, and it
      is in the booking.

      Tried it with 50 photos from the pier: 47 read correctly, in 0.2 seconds each, on the device itself.
    `,
  },
  {
    key: 'QUAY-152',
    title: 'Names with special characters are cut off',
    type: 'Bug',
    by: 'lena',
    labels: ['i18n'],
    status: 'Ready',
    moved: 2,
    text: '"Þórunn" is shown as "runn". Search finds neither.',
  },
  {
    key: 'QUAY-153',
    title: 'Practise with a made-up sailing',
    type: 'Story',
    by: 'mikkel',
    labels: ['training', 'summer'],
    text: "We have 40 new people every summer, who learn on a Saturday at noon. Give them a sailing that doesn't exist, with every case that can happen in 20 minutes.",
    comments: [['nadia', 'Yes please! With the goats.']],
  },
  {
    key: 'QUAY-154',
    title: 'Lost and found',
    type: 'Story',
    by: 'ruth',
    priority: 'Low',
    labels: ['customer-request'],
    text: 'Photo, ship, date. Support answers about 30 calls a week that begin with "I think I left my".',
  },
  {
    key: 'QUAY-155',
    title: 'Weather on the start page',
    type: 'Story',
    by: 'kenji',
    priority: 'Lowest',
    labels: ['design'],
    text: 'Wind and waves for the next six hours, from the same source the captains use.',
  },
  {
    key: 'QUAY-156',
    title: 'Keep the passenger list for the coast guard',
    type: 'Task',
    by: 'samuel',
    priority: 'High',
    labels: ['safety', 'privacy'],
    text: `
      On trips of more than 20 nautical miles, names have to be on land before departure, and be deleted once everybody has
      arrived. We do the first.
    `,
  },
]
