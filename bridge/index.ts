import { config } from 'zod'
import { events, requests } from '../shared/contract'
import { buildBridge } from './buildBridge'

// The page's policy forbids code made from text, but only takes hold after this script has run.
config({ jitless: true })

Object.defineProperty(window, 'quartzMill', { value: buildBridge(requests, events, shell), enumerable: true })
