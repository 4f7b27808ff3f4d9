/*
 * Joins the page lists of the demo into one array for its users.
 */
import { companyPages } from './company'
import { engineeringPages } from './engineering'
import { passagePages } from './passage'
import { quayPages } from './quay'

/**
 * Links cross the files, as from the welcome page to "On call", so a title has to be clear within
 * the whole list and not just in its own file. The array is new, but the page objects are the same
 * ones the four files export.
 */
export const pages = [...companyPages, ...passagePages, ...engineeringPages, ...quayPages]
