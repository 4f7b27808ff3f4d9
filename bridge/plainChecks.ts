import { config } from 'zod'

// The page's policy forbids code made from text, but only takes hold after the bridge's script has run. Records
// settle how they check when they are made, so this has to be loaded before any of them.
config({ jitless: true })
