/*
 * Holds the pages of the ENG space as data, in the same form as the other page files. Texts use
 * more of the shorthand here: fenced code in SQL and shell, an image, a warning panel and many
 * tables. Pages hang below each other by title in up to three levels, from "How we work" to "On
 * call" to "Restore a backup", and a parent stands before the pages that name it.
 */
import type { Page } from '../ticket'

/**
 * The texts are template literals, so a backtick would end one and a dollar sign with a brace
 * would insert a value. Code is therefore marked with tildes. Fences and hash signs have to stand
 * at the margin of their text, and one line further left would move that margin for all. Some
 * facts depend on each other: the 31 minutes in the review of the double charges are the time from
 * 15:31 to 16:02 in its table, and its nine passengers appear again in passage.ts, which links to
 * that page by title.
 */
export const engineeringPages: Page[] = [
  {
    title: 'How we work',
    space: 'ENG',
    by: 'mara',
    edited: 30,
    versions: 15,
    text: `
      Short, because nobody reads long ones.

      - Two weeks for a sprint in Passage and Tide. Quay takes the next thing from the top, since ships don't wait for sprints
      - A ticket says what is wrong or missing, for whom, and how we know that it is done
      - Small changes, reviewed the same day, released the same day
      - What went wrong is written down, without names
      - Fridays after 14:00 belong to whatever has annoyed you all week
    `,
  },
  {
    title: 'How we release',
    space: 'ENG',
    under: 'How we work',
    by: 'samuel',
    edited: 1,
    versions: 19,
    text: `
      Whatever is merged goes live within half an hour, Monday to Thursday, 8 to 16 o'clock.

      1. Tests, under six minutes
      2. Staging, where a robot books a trip to Little Corran and back
      3. One customer for an hour (from next month, TIDE-74)
      4. Everyone

      ## Changes to the database
      Old and new version run side by side. So never rename or remove in one step:

      ~~~sql
      -- release 1: add, and write both
      alter table bookings add column moved_from text;
      -- release 2, a week later: read the new one
      -- release 3: drop the old one
      alter table bookings drop column previous_sailing;
      ~~~

      ## Going back
      ~tide rollback passage-api~ takes 40 seconds. Do it first, think afterwards. Nobody has ever been blamed for a rollback.
    `,
  },
  {
    title: 'On call',
    space: 'ENG',
    under: 'How we work',
    by: 'samuel',
    edited: 11,
    versions: 24,
    text: `
      One person a week, from Tuesday to Tuesday. You are not alone: you may wake anybody.

      ## When it rings
      1. Say that you are on it
      2. What do passengers notice? If they can't book or board, it is urgent. Everything else can wait for the morning
      3. Roll back if there was a release in the last two hours
      4. Look at the board "Is it us?"

      ## The usual suspects
      | What you see | Mostly it is | Try |
      | Payments fail | the provider | their status page, then switch to the second one |
      | Seat map is empty | the price service | restart it, takes 20 seconds |
      | Scanners show yellow only | lists are stale | ~tide lists refresh --all~ |
      | Everything is slow | a report | end it, write to Ivo |

      You get the next morning off, without asking.
    `,
  },
  {
    title: 'Review: passengers charged twice',
    space: 'ENG',
    by: 'tomas',
    edited: 3,
    versions: 4,
    text: `
      **What happened:** nine passengers paid twice, 612.40 in total. All of it was refunded the same evening.

      ## Timeline
      | Time | |
      | 13:48 | Release with the new bank page |
      | 14:05 | First double payment |
      | 15:31 | A passenger calls, Ruth sees the pattern after the second call |
      | 16:02 | Rolled back |
      | 18:20 | All refunded |

      ## Why
      The page made the payment key. Reloading it made a new key, and for the provider that is a new payment. Our test paid once and
      was happy.

      ## What we learned
      - Keys are made where the checkout is stored (PAS-347)
      - We look for bookings with two payments, every minute. That would have told us at 14:06
      - The first release to one customer only would have limited it to two people (TIDE-74)

      What went well: from the first call to the rollback it took 31 minutes, and every passenger was called by a person.
    `,
  },
  {
    title: 'Handling secrets and personal data',
    space: 'ENG',
    by: 'samuel',
    edited: 44,
    versions: 8,
    text: `
      ## Secrets
      - They live in the vault, and nowhere else. Not in the repository, not in a chat, not "just for now"
      - Found one in the wrong place? Replace it first, then tell Samuel. In that order

      ## Personal data
      | What | Kept for | May be logged |
      | Name, e-mail | three years after the last trip | no |
      | Number plate | until the trip is over | no |
      | Card number | never, the provider has it | never |
      | Booking number | for ever | yes |
      | Voucher code | until used | first two characters |

      Staging has no real people in it. If you see a name there that you know, tell Ivo.
    `,
  },
  {
    title: 'Architecture on one page',
    space: 'ENG',
    by: 'joris',
    edited: 37,
    versions: 11,
    text: `
      ![Services and who talks to whom](1600x900)

      | Service | Keeps | Asks |
      | passage-web | nothing | passage-api |
      | passage-api | bookings, holds, payments | prices, timetable |
      | quay-api | lists, scans, loading plans | passage-api, timetable |
      | timetable | sailings, delays | positions |
      | positions | where the ships are | the receivers |
      | prices | price tables, discounts | nothing |

      ## Rules that keep it simple
      1. Each table belongs to one service. Others ask
      2. What has happened is an event. What should happen is a request
      3. Every service must do something sensible while another one is down
    `,
  },
  {
    title: 'Decision: one price service',
    space: 'ENG',
    under: 'Architecture on one page',
    by: 'joris',
    edited: 63,
    versions: 2,
    text: `
      **Decided** by Joris, Ivo, Aoife and Mara.

      ## The question
      Web shop, back office and partners each work out prices. They differ by a cent in one of 900 bookings, and each discount has to be
      built three times.

      ## What we considered
      | | For | Against |
      | A shared library | fast, no network | three releases for each new price |
      | One service | one truth, one release | everything depends on it |
      | Leave it | no work now | eleven discounts are planned for summer |

      ## The decision
      One service. It keeps all price tables in memory and answers in 20 ms. When it is down, the last known prices count for an hour.

      ## What follows
      The cache in front of it has to go (PAS-345), or we will keep looking for prices that nobody can explain.
    `,
  },
  {
    title: 'Code review, the kind way',
    space: 'ENG',
    under: 'How we work',
    by: 'priya',
    edited: 80,
    versions: 6,
    text: `
      ## As the author
      - Under 300 lines, or explain why not
      - Say what to look at first, and what you are unsure about
      - Add a picture if it can be seen

      ## As the reviewer
      - The same day. A change that waits goes stale, and so does its author
      - Ask, where you might be wrong: "What happens if the sailing is cancelled here?"
      - Mark what is only taste with "nit"
      - Say what you like, too

      Does it work, can I understand it, will I be able to change it in a year? Everything else is up to the formatter.
    `,
  },
  {
    title: 'Restore a backup',
    space: 'ENG',
    under: 'On call',
    by: 'samuel',
    edited: 95,
    versions: 5,
    text: `
      Backups are made every night, and the changes since then every minute. We can go back to any minute of the last 14 days.

      ~~~sh
      tide backup list bookings
      tide backup restore bookings --at "2 hours ago" --to bookings-restored
      tide db compare bookings bookings-restored --table payments
      ~~~

      !warning Always restore beside the running database, never over it. Then copy what is missing.

      It takes about 25 minutes for bookings. We practise on the first Wednesday of the month.
    `,
  },
  {
    title: 'Where to find which data',
    space: 'ENG',
    by: 'ivo',
    edited: 16,
    versions: 13,
    text: `
      | Question | Table | Good to know |
      | How many people travelled? | ~boardings~ | scanned tickets, not bookings |
      | What did they pay? | ~payments~ | refunds are rows of their own, with a minus |
      | Was the ferry late? | ~departures~ | from the ship's position, not from the report |
      | How many cars? | ~lanes~ | in metres. An average car has 4.6 |

      ## Traps
      - Times are UTC. A night ferry in July belongs to the day before, for most questions
      - Residents travel for free with children, which looks like a mistake and isn't
      - Before 2022, Vesterhavn counted bicycles as cars

      Ask in the data channel before you build a report. Somebody has probably built it.
    `,
  },
]
