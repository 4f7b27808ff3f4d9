/*
 * Asks for a path, then writes a workspace's bundle there or makes a new workspace of the one that
 * it reads. A closed dialog is an answer and no failure, and nothing is stored or written after
 * it. An import checks the whole file before it stores anything.
 */
import { readFile, writeFile } from 'node:fs/promises'
import type { z } from 'zod'
import { showOpenDialog, showSaveDialog } from '../../../platform'
import { keyAnswered } from '../../../platform/keyQuestion'
import type {
  WorkspaceExportResult,
  workspaceImportResultSchema,
} from '../../../shared/workspaces/workspaces'
import { slugifyWorkspaceName } from '../../store/workspaces/workspaces'
import { importWorkspaceBundle } from './importWorkspaceBundle'
import {
  buildWorkspaceExportBundle,
  laterBundleSchema,
  type WorkspaceBundle,
  workspaceBundleWarnings,
  workspaceExportBundleSchema,
} from './workspaceBundle'

const filter = { name: 'QuartzMill workspace', extension: 'json' }

export async function exportWorkspaceBundleToFile(workspaceId: string): Promise<WorkspaceExportResult> {
  // Built before the dialog opens, so an unknown workspace fails at once and the file name can be
  // suggested from the bundle.
  const bundle = buildWorkspaceExportBundle(workspaceId)
  const path = await showSaveDialog({
    title: 'Export workspace',
    suggestedName: `${slugifyWorkspaceName(bundle.workspace.name)}-quartzmill.json`,
    filter,
  })
  if (!path) return { exported: false }
  await writeFile(path, JSON.stringify(bundle, null, 2))
  return { exported: true, path }
}

export async function importWorkspaceBundleFromFile(): Promise<z.input<typeof workspaceImportResultSchema>> {
  const path = await showOpenDialog({ title: 'Import workspace', filter })
  if (!path) return { imported: false }
  const bundle = readBundle(await readFile(path, 'utf8'))
  await keyAnswered()
  const bootstrap = importWorkspaceBundle(bundle)
  const warnings = workspaceBundleWarnings(bundle)
  return { imported: true, bootstrap, ...(warnings.length > 0 && { warnings }) }
}

function readBundle(text: string): WorkspaceBundle {
  const content = readJson(text)
  const bundle = workspaceExportBundleSchema.safeParse(content)
  // Only a refused bundle is looked at for its version: 3 asks for a newer application, while '3'
  // or a missing one is no workspace at all.
  if (bundle.success) return bundle.data
  const { data: later } = laterBundleSchema.safeParse(content)
  throw new Error(later ? 'This file needs a newer QuartzMill.' : 'This file is no QuartzMill workspace.')
}

/** Some editors begin a file with a byte order mark. */
function readJson(text: string): unknown {
  try {
    return JSON.parse(text.replace(/^\uFEFF/, ''))
  } catch {
    // Neither schema takes undefined, so broken JSON gets the same message as a wrong bundle.
    return undefined
  }
}
