/*
 * Lists seven people whose names double as ids; other samples pick them by position.
 */
import type { Person } from '../../shared/jira/jiraTickets'

export const samplePeople = [
  'Ines Carvalho',
  'Tomasz Wrona',
  'Priya Raghunathan',
  'Oluwaseun Adebayo-Whitcombe',
  'Mette Lindqvist',
  'Jonas Falk',
  'Mei-Ling Tan',
].map((displayName): Person => ({ id: displayName, displayName }))
