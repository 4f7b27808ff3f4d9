/** Loaded into the application's process: tells whoever started it, when asked, how much processor time it has used. */
process.on('message', () => {
  const { user, system } = process.cpuUsage()
  process.send?.((user + system) / 1000)
})
// The channel must not keep the application from ending.
process.channel?.unref()
