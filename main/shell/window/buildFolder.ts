/** Where the application's built files lie: the back end is one of them, a single script. */
export const buildFolder = import.meta.dirname
