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
  type WorkspaceBundle,
  workspaceBundleWarnings,
  workspaceExportBundleSchema,
} from './workspaceBundle'

const filter = { name: 'QuartzMill workspace', extension: 'json' }

export async function exportWorkspaceBundleToFile(workspaceId: string): Promise<WorkspaceExportResult> {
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
  try {
    return workspaceExportBundleSchema.parse(JSON.parse(text))
  } catch {
    throw new Error('This file is no QuartzMill workspace.')
  }
}
