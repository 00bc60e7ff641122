/**
 * Reads and writes local storage under fixed keys, and falls back to a map in page memory when the
 * browser refuses a write. Reading asks the map first, so a refused write is still seen by the
 * page. The migration uses the same functions to carry values of older keys over, then removes
 * those keys.
 */
export const StorageKeys = {
  ACCESS_TOKEN: 'zelm_access_token',
  REFRESH_TOKEN: 'zelm_refresh_token',
  WORKSPACE_ID: 'zelm_workspace_id',
  THEME_MODE: 'zelm_theme_mode',
  LANGUAGE: 'zelm_language',
  NAV_CUSTOMIZATION: 'zelm_nav_customization',
  DEFAULT_LANDING_PAGE: 'zelm_default_landing_page',
  SIDEBAR_COLLAPSED: 'zelm_sidebar_collapsed',
  ACCENT_COLOR: 'zelm_accent_color',
  FONT_SIZE: 'zelm_font_size',
  HAS_VISITED: 'zelm_has_visited',
  BUILD_VERSION: 'zelm-build-version',
  LEGACY: {
    ZELMORA_WORKSPACE_ID: 'zelmora_current_workspace_id',
    ZELMORA_TOKENS: 'zelmora_auth_tokens',
    WORKSPACE_ID: 'workspace_id',
    CURRENT_WORKSPACE_ID: 'current_workspace_id',
  },
} as const

/** Keeps the page going where the browser refuses local storage; lost with the page. */
const forThisPage = new Map<string, string>()

export function readStored(key: string): string | null {
  const kept = forThisPage.get(key)
  // Storage may still hold an older value under this key. Comparing with undefined lets a kept
  // empty string count as a value.
  if (kept !== undefined) return kept
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** False when the value lasts only as long as the page. */
export function writeStored(key: string, value: string): boolean {
  try {
    localStorage.setItem(key, value)
    // Once storage has accepted the value, a copy left here would hide it and later writes by
    // other tabs.
    forThisPage.delete(key)
    return true
  } catch {
    forThisPage.set(key, value)
    return false
  }
}

export function removeStored(key: string): void {
  forThisPage.delete(key)
  try {
    localStorage.removeItem(key)
  } catch {
    // Nothing was stored either.
  }
}

const legacyWorkspaceKeys = [
  StorageKeys.LEGACY.ZELMORA_WORKSPACE_ID,
  StorageKeys.LEGACY.WORKSPACE_ID,
  StorageKeys.LEGACY.CURRENT_WORKSPACE_ID,
]

/** Runs once per page load, before anything reads a token or a workspace id. */
export function migrateLegacyStorage(): void {
  // The order of the keys decides: the first one with a non-empty value wins.
  const workspaceId = legacyWorkspaceKeys.map(readStored).find(Boolean)
  if (workspaceId && !readStored(StorageKeys.WORKSPACE_ID)) {
    writeStored(StorageKeys.WORKSPACE_ID, workspaceId)
    console.info('[Storage Migration] Migrated workspace_id to zelm_workspace_id')
  }
  const tokens = readStored(StorageKeys.LEGACY.ZELMORA_TOKENS)
  if (tokens && !readStored(StorageKeys.ACCESS_TOKEN)) migrateTokens(tokens)
  // Runs even if the token record could not be parsed, so a broken record is tried once and not on
  // every load.
  for (const key of Object.values(StorageKeys.LEGACY)) removeStored(key)
}

function migrateTokens(record: string): void {
  try {
    const { access_token, refresh_token } = JSON.parse(record) as Record<string, unknown>
    // Each token is checked by itself, so a record with only one usable token still yields that
    // one.
    if (typeof access_token === 'string' && access_token) writeStored(StorageKeys.ACCESS_TOKEN, access_token)
    if (typeof refresh_token === 'string' && refresh_token) writeStored(StorageKeys.REFRESH_TOKEN, refresh_token)
    console.info('[Storage Migration] Migrated zelmora_auth_tokens to zelm_*_token')
  } catch (error) {
    console.warn('[Storage Migration] Failed to parse legacy tokens:', error)
  }
}
