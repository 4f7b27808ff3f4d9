/**
 * What this version can connect to. The settings show nothing of any other service: its row and its wizard
 * appear with its entry here. With "cloud", connections can also be taken from QuartzMill Cloud.
 */
export const offeredServices: Set<string> = new Set(['jira', 'confluence', 'gitlab'])
