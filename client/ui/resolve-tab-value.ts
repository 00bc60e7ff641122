/** The requested tab if the user may see it, else the first allowed one. */
export function resolveTabValue<Tab extends string>(
  requested: string | null | undefined,
  allowed: readonly Tab[],
  fallback: Tab,
): Tab {
  return allowed.find((tab) => tab === requested) ?? allowed[0] ?? fallback
}
