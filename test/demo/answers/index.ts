import type { Script } from '../../gateway/gateway'
import { brainstorm } from './brainstorm'
import { briefTeam } from './briefTeam'
import { draftDescription } from './draftDescription'
import { findAnything } from './findAnything'
import { improveDescription } from './improveDescription'
import { makeUpUpdate } from './makeUpUpdate'
import { narrateSprint } from './narrateSprint'
import { noteStandup } from './noteStandup'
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
  noteStandup,
  briefTeam,
  makeUpUpdate,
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
