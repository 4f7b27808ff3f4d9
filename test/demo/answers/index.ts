import type { Script } from '../../gateway/gateway'
import { brainstorm } from './brainstorm'
import { draftDescription } from './draftDescription'
import { findAnything } from './findAnything'
import { improveDescription } from './improveDescription'
import { sumUp } from './sumUp'
import { regretMissingTools } from './talk'
import { tellCommit } from './tellCommit'
import { tellPage } from './tellPage'
import { tellTicket } from './tellTicket'
import { tellWhatIsStuck } from './tellWhatIsStuck'
import { tellWhoWasActive } from './tellWhoWasActive'

/** What the demo's models have to say. The first that knows an answer gives it; a new subject adds its own file. */
export const demoAnswers: Script[] = [
  draftDescription,
  sumUp,
  brainstorm,
  improveDescription,
  tellCommit,
  tellPage,
  tellTicket,
  tellWhatIsStuck,
  tellWhoWasActive,
  findAnything,
  regretMissingTools,
]
