/*
 * Turns the http and https addresses within a text into links that open in a new tab.
 */
import { replaceMatches } from './replaceMatches'

/**
 * The last character may not be punctuation, so a sentence's full stop stays outside the link.
 */
const ADDRESS = /https?:\/\/[^\s<>"]*[^\s<>".,;:!?)]/g

/** A sentence whose addresses can be opened. */
export function LinkedText({ text }: { text: string }) {
  return replaceMatches(text, 'link', text.matchAll(ADDRESS), ([address], key) => (
    <a key={key} href={address} target="_blank" rel="noreferrer">
      {address}
    </a>
  ))
}
