/*
 * Draws a sprint summary as SVG, has sharp turn it into a PNG and answers the path it was saved
 * under. The font is provided first, since sharp picks the letters while it draws.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { downloadsFolder } from '../../../platform/folders'
import type {
  SprintSummaryGraphicInput,
  SprintSummaryGraphicResult,
} from '../../../shared/insights/sprintSummary'
import { provideInterFont } from './provideInterFont'
import { renderSprintSummaryGraphicSvg } from './renderSprintSummaryGraphicSvg'

/**
 * Cuts the slug before the time is added, so a long sprint name can't push out the time or the
 * extension.
 */
const LONGEST_NAME = 90

/** Saves the picture of a sprint among the user's downloads. */
export async function exportSprintSummaryGraphic(
  input: SprintSummaryGraphicInput,
): Promise<SprintSummaryGraphicResult> {
  await provideInterFont()
  const name = slugify(`quartzmill-${input.sprintName}-summary-${input.layout}`)
  const folder = downloadsFolder()
  await mkdir(folder, { recursive: true })
  const filePath = join(folder, `${name}-${timestampSlug()}.png`)
  await sharp(Buffer.from(renderSprintSummaryGraphicSvg(input)))
    .png({ quality: 95 })
    .toFile(filePath)
  return { filePath }
}

export function slugify(text: string): string {
  return text
    .toLowerCase()
    .replaceAll(/[^a-z0-9]+/g, '-')
    .replaceAll(/^-|-$/g, '')
    .slice(0, LONGEST_NAME)
}

/**
 * Windows forbids colons in file names, so hyphens replace them.
 */
function timestampSlug(): string {
  return new Date().toISOString().replaceAll(/[:.]/g, '-')
}
