/** When the radar last looked for risks in each workspace, since the application started. */
export const radarPasses = new Map<string, string>()
