import type { Script } from '../../gateway/gateway'
import { draftDescription } from './draftDescription'

/** What the demo's models have to say. The first that knows an answer gives it; a new subject adds its own file. */
export const demoAnswers: Script[] = [draftDescription]
