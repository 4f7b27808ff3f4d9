import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { buildWhenChanged, root, setUp } from './setup.mjs'

/** Bundles a program of `test/` for Node.js and runs it beside the built application. */
export async function runTool(entry) {
  setUp()
  buildWhenChanged()
  const { build } = await import('vite')
  const name = `tool-${entry.replaceAll(/\W+/g, '-')}.js`
  await build({
    root,
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    build: {
      ssr: entry,
      // Beside the programs of the application's threads, which it may start as well.
      outDir: 'build',
      emptyOutDir: false,
      target: 'node20',
      rolldownOptions: { output: { entryFileNames: name, codeSplitting: false } },
    },
  })
  await import(pathToFileURL(join(root, 'build', name)).href)
}
