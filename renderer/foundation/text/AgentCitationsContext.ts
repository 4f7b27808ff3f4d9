import { createContext } from 'react'
import type { RichTextHandlers } from './renderRichText'

/**
 * What the citations of all formatted text below open. Give it a value that keeps its identity: a new one
 * draws every text anew.
 */
export const AgentCitationsContext = createContext<RichTextHandlers>({})
