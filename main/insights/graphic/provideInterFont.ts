import { mkdirSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { dataFolder } from '../../../platform/folders'
import { escapeXml } from './svg'

/** Where each system keeps its own fonts, for the letters that Inter lacks. */
const SYSTEM_FONTS: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['/System/Library/Fonts', '/Library/Fonts', '~/Library/Fonts'],
  win32: ['WINDOWSFONTDIR'],
}

let isInUse = false

/**
 * Texts are wrapped for Inter, and few systems have it. The list of fonts is read when the first text of the process
 * is drawn, so this comes before.
 */
export function provideInterFont(): void {
  if (isInUse) return
  const inter = dirname(createRequire(import.meta.url).resolve('@expo-google-fonts/inter/package.json'))
  const folder = join(dataFolder(), 'fonts')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const file = join(folder, 'fonts.conf')
  const usual = process.env.FONTCONFIG_FILE ?? '/etc/fonts/fonts.conf'
  const dirs = [inter, ...(SYSTEM_FONTS[process.platform] ?? [])]
  writeFileSync(
    file,
    [
      '<?xml version="1.0"?>',
      '<!DOCTYPE fontconfig SYSTEM "fonts.dtd">',
      '<fontconfig>',
      `<include ignore_missing="yes">${escapeXml(usual)}</include>`,
      ...dirs.map(dir => `<dir>${escapeXml(dir)}</dir>`),
      `<cachedir>${escapeXml(join(folder, 'cache'))}</cachedir>`,
      '</fontconfig>',
    ].join('\n'),
  )
  process.env.FONTCONFIG_FILE = file
  isInUse = true
}
