/**
 * Holds the fixed list of colour themes and what is derived from it. `satisfies` checks each entry
 * against this interface, while `as const` keeps the literal ids, so that the id type and the id
 * list follow from the catalog and a new theme is added in one place. The list of ids feeds the
 * theme schema of the preferences, which therefore accepts a theme as soon as it stands in the
 * catalog. A lookup by id gives the background, with a fallback for ids that the catalog lacks.
 */
export interface Theme {
  /**
   * Has to be unique, which no type checks: the lookup below stops at the first match.
   */
  id: string
  /**
   * Cannot be worked out from the id: 'labcoat-light' is called 'Labcoat', and 'void' is 'Default
   * Void'.
   */
  name: string
  /**
   * Stands for itself, as not every id ends in its mode: 'glacier' is light and 'chaos' is dark.
   */
  mode: 'dark' | 'light'
  /**
   * Any string satisfies the type, so a mistyped colour is not noticed when compiling.
   */
  accent: string
  background: string
}

/** Every colour theme, in the order in which the theme picker shows them. */
export const themeCatalog = [
  { id: 'void', name: 'Default Void', mode: 'dark', accent: '#1FCC00', background: '#0A0A0A' },
  { id: 'chaos', name: 'Chaos', mode: 'dark', accent: '#1FCC00', background: '#262726' },
  { id: 'cheddar', name: 'Cheddar', mode: 'dark', accent: '#F5A623', background: '#1A140D' },
  { id: 'deep-cacao', name: 'Deep Cacao', mode: 'dark', accent: '#FFD600', background: '#261C00' },
  {
    id: 'nightmare-purple',
    name: 'Nightmare Purple',
    mode: 'dark',
    accent: '#FF0080',
    background: '#1D0039',
  },
  { id: 'obsidian-chaos', name: 'Obsidian Chaos', mode: 'dark', accent: '#FFD600', background: '#121212' },
  { id: 'pixelo-dark', name: 'Pixelo Dark', mode: 'dark', accent: '#00ACE5', background: '#1F1F20' },
  { id: 'beige-box-dark', name: 'Beige Box Dark', mode: 'dark', accent: '#D0B080', background: '#373025' },
  {
    id: 'vibe-lavender-dark',
    name: 'Vibe Lavender Dark',
    mode: 'dark',
    accent: '#A78BFA',
    background: '#171724',
  },
  {
    id: 'vibe-marshmallow-dark',
    name: 'Vibe Marshmallow Dark',
    mode: 'dark',
    accent: '#F0ABFC',
    background: '#171724',
  },
  { id: 'vibe-moonlight', name: 'Vibe Moonlight', mode: 'dark', accent: '#7DD3FC', background: '#0B1728' },
  { id: 'glacier', name: 'Glacier', mode: 'light', accent: '#2563EB', background: '#F4F7FB' },
  { id: 'beige-box-light', name: 'Beige Box Light', mode: 'light', accent: '#8A6F47', background: '#EEE7D8' },
  {
    id: 'vibe-creamsicle-light',
    name: 'Vibe Creamsicle Light',
    mode: 'light',
    accent: '#EA580C',
    background: '#F4F7FB',
  },
  {
    id: 'vibe-lavender-light',
    name: 'Vibe Lavender Light',
    mode: 'light',
    accent: '#7C3AED',
    background: '#F4F7FB',
  },
  {
    id: 'vibe-marshmallow-light',
    name: 'Vibe Marshmallow Light',
    mode: 'light',
    accent: '#DB2777',
    background: '#F4F7FB',
  },
  {
    id: 'commodore-64-dark',
    name: 'Commodore 64 Dark',
    mode: 'dark',
    accent: '#8F9BF0',
    background: '#211A4D',
  },
  { id: 'game-boy-dark', name: 'Game Boy Dark', mode: 'dark', accent: '#9BBC0F', background: '#10240F' },
  { id: 'labcoat-light', name: 'Labcoat', mode: 'light', accent: '#0C8228', background: '#C4C6C2' },
  { id: 'vhs-dark', name: 'VHS Dark', mode: 'dark', accent: '#FF2D95', background: '#0A0716' },
  { id: 'deep-ocean-dark', name: 'Deep Ocean Dark', mode: 'dark', accent: '#00CCCC', background: '#01060F' },
  {
    id: 'velvet-underground-dark',
    name: 'Velvet Underground Dark',
    mode: 'dark',
    accent: '#D8B86B',
    background: '#140C16',
  },
  {
    id: 'tidal-pool-light',
    name: 'Tidal Pool Light',
    mode: 'light',
    accent: '#0B7373',
    background: '#E8F4F4',
  },
  {
    id: 'lemonade-stand-light',
    name: 'Lemonade Stand Light',
    mode: 'light',
    accent: '#2F7A1F',
    background: '#FBF3CF',
  },
] as const satisfies Theme[]

/**
 * A union of the literal ids. Without `as const` on the catalog it would widen to string.
 */
export type ThemeId = (typeof themeCatalog)[number]['id']

/**
 * Keeps the catalog's order.
 */
export const themeIds: readonly ThemeId[] = themeCatalog.map(theme => theme.id)

/**
 * Takes any string, so an id that is no longer in the catalog is no error. 'glacier' gives
 * '#F4F7FB'; an unknown id gives '#0a0a0a', the same colour as the background of 'void'.
 */
export function themeBackground(themeId: string): string {
  return themeCatalog.find(theme => theme.id === themeId)?.background ?? '#0a0a0a'
}
