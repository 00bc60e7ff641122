const entry = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3})(?:\/(\d{1,2}))?$/

/** An IPv4 address or range, or the machine itself. A range that can't exist would lock everybody out. */
export function isAllowListEntry(text: string): boolean {
  if (text === '::1' || text === 'localhost') return true
  const [, a, b, c, d, prefix = '32'] = entry.exec(text) ?? []
  return a !== undefined && [a, b, c, d].every((part) => Number(part) <= 255) && Number(prefix) <= 32
}
