/**
 * What this version can connect to. The page shows nothing of any other service: its place in the rail, its row
 * in the settings and its wizard appear with its entry here. With "cloud", connections can also be taken from
 * QuartzMill Cloud.
 */
export const offeredServices: Set<string> = new Set(['jira', 'confluence', 'gitlab', 'openrouter'])
