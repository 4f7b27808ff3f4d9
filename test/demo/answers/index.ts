import type { Script } from '../../gateway/gateway'
import { brainstorm } from './brainstorm'
import { draftDescription } from './draftDescription'
import { findAnything } from './findAnything'
import { improveDescription } from './improveDescription'
import { narrateSprint } from './narrateSprint'
import { sumUp } from './sumUp'
import { regretMissingTools } from './talk'
import { tellCommit } from './tellCommit'
import { tellPage } from './tellPage'
import { tellPerson } from './tellPerson'
import { tellTeam } from './tellTeam'
import { tellTicket } from './tellTicket'
import { tellWhatIsStuck } from './tellWhatIsStuck'

/** What the demo's models have to say. The first that knows an answer gives it; a new subject adds its own file. */
export const demoAnswers: Script[] = [
  draftDescription,
  narrateSprint,
  tellPerson,
  tellTeam,
  sumUp,
  brainstorm,
  improveDescription,
  tellCommit,
  tellPage,
  tellTicket,
  tellWhatIsStuck,
  findAnything,
  regretMissingTools,
]
