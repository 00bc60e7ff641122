export const pathnameOf = (path: string): string => path.split(/[?#]/, 1)[0] ?? ''

/** "/tax" for "/tax/forms", and "/" for "/tax". */
export function parentPathOf(pathname: string): string {
  const parts = pathname.split('/').filter(Boolean)
  return `/${parts.slice(0, -1).join('/')}`
}

/** Whether a pathname is one of those that a path with parameters, such as `/invoices/:id`, stands for. */
export function fitsPattern(pattern: string, pathname: string): boolean {
  const given = pathname.split('/')
  const wanted = pattern.split('/')
  return wanted.length === given.length && wanted.every((part, i) => (part[0] === ':' ? given[i] : part === given[i]))
}
