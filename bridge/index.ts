/*
 * Puts the bridge on window as a property that can't be reassigned.
 */
import './plainChecks'
import { events, requests } from '../shared/contract'
import { buildBridge } from './buildBridge'

Object.defineProperty(window, 'quartzMill', { value: buildBridge(requests, events, shell), enumerable: true })
