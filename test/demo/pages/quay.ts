/*
 * Holds the pages of the QUAY space as plain data; nothing is computed here. A page names its
 * parent in `under` by that page's exact title, and its author in `by` with an id from the staff
 * list in people.ts. Ages are days counted back from the present, so a page stays equally old
 * whenever the demo runs.
 */
import type { Page } from '../ticket'

/**
 * 'Loading rules' hangs below 'A day with the crew' by that string alone, so a new title for the
 * parent has to be repeated in `under`. Each text starts with a line break and contains the six
 * spaces of its indentation; added lines need the same six to stay level with the lists and
 * tables.
 */
export const quayPages: Page[] = [
  {
    title: 'A day with the crew',
    space: 'QUAY',
    by: 'mikkel',
    edited: 48,
    versions: 4,
    text: `
      What happens between two sailings, on a Friday in July. Whoever builds something for Quay should know this by heart.

      | Minute | |
      | -25 | The ferry comes in, ropes, ramp |
      | -22 | Cars drive off, lane by lane |
      | -16 | Foot passengers on board, two people scan |
      | -14 | Cars drive on, one person points, one scans |
      | -3 | Count, sign, close |
      | 0 | Cast off |

      So there are **eleven minutes** for 74 cars, or nine seconds for each. A dialog that takes three of them costs a car its place.

      Hands are wet, cold, or full of rope. Nobody reads more than four words.
    `,
  },
  {
    title: 'Loading rules',
    space: 'QUAY',
    under: 'A day with the crew',
    by: 'ivo',
    edited: 6,
    versions: 9,
    text: `
      From the ships' papers, as the app applies them.

      1. Port and starboard may differ by four tonnes
      2. Trucks over 12 tonnes stand in the middle lanes
      3. Electric cars stand where the hose reaches
      4. Whoever gets off first stands in front
      5. Dangerous goods: ask the captain, always

      | Ship | Lanes | Height | Heaviest truck |
      | Corran Maid | 4 | 4.20 m | 32 t |
      | Corran Lass | 4 | 4.20 m | 32 t |
      | Corran Star | 5 | 3.10 m above, 4.40 m below | not known yet (QUAY-148) |
      | Vesterhavn II | 3 | 3.80 m | 18 t |
    `,
  },
  {
    title: 'Handhelds: care and first aid',
    space: 'QUAY',
    by: 'kenji',
    edited: 22,
    versions: 7,
    text: `
      86 devices, nine ships, salt everywhere.

      ## It doesn't scan
      1. Wipe the lens. This helps in six of ten cases
      2. Turn the brightness of the _phone_ up
      3. Type in the booking number, it is under the code

      ## It doesn't start
      Hold both side buttons for ten seconds. If it stays dark, take another one and put this one in the red box.

      ## It fell into the water
      They can take that, for half an hour and a metre. If you can't see it any more, it was deeper.
    `,
  },
]
