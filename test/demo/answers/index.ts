import type { Script } from '../../gateway/gateway'
import { brainstorm } from './brainstorm'
import { draftDescription } from './draftDescription'
import { findAnything } from './findAnything'
import { improveDescription } from './improveDescription'
import { regretMissingTools } from './talk'
import { tellWhatIsStuck } from './tellWhatIsStuck'

/** What the demo's models have to say. The first that knows an answer gives it; a new subject adds its own file. */
export const demoAnswers: Script[] = [
  draftDescription,
  brainstorm,
  tellWhatIsStuck,
  improveDescription,
  findAnything,
  regretMissingTools,
]
